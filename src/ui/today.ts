import { ref } from 'vue'
import { today } from '@/common/dates'
import { whenShownAgain } from '@/kit/pages'

/** Today, also on a page that stays open for days: it moves on once the page is seen again. */
export function useToday() {
  const day = ref(today())
  whenShownAgain(() => (day.value = today()))
  return day
}
