import { ref } from 'vue'
import { today } from '@/common/dates'
import { whenShownAgain } from '@/kit/pages'

/** Today's date. It is updated when the page is shown again, because pages can stay open for days. */
export function useToday() {
  const day = ref(today())
  whenShownAgain(() => (day.value = today()))
  return day
}
