import { ref } from 'vue'
import { stockConfig } from '../stock.api'

/** Whether the shop shows its staff what goods have cost. */
export function useCosts() {
  const hasPrice = ref(false)
  void stockConfig().then(({ data }) => (hasPrice.value = data.show_inventory_price === 1))
  return hasPrice
}
