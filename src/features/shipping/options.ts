import type { Option } from '@/ui/options'
import { expressList, expressSheetList, shipperList, type Carrier, type Shipper, type WaybillTemplate } from './shipping.api'

/** Options that keep their full records: `carriers.options` loads the options, `carriers.find(value)` returns the chosen record. */
function recordOptions<T>(load: () => Promise<{ data: T[] }>, valueOf: (row: T) => number | string, labelOf: (row: T) => string) {
  let rows: T[] = []
  return {
    async options(): Promise<Option[]> {
      rows = (await load()).data
      return rows.map((row) => ({ value: valueOf(row), label: labelOf(row) }))
    },
    find: (value: number | string) => rows.find((row) => String(valueOf(row)) === String(value)),
  }
}

export const shippers = recordOptions<Shipper>(
  shipperList,
  (row) => row.shipper_id,
  (row) => row.name,
)
/** Identified by name, because carriers that can't be traced have no code. */
export const carriers = recordOptions<Carrier>(
  expressList,
  (row) => row.express_title,
  (row) => row.express_title,
)
export const waybills = recordOptions<WaybillTemplate>(
  () => expressSheetList({ limit: 100 }),
  (row) => row.express_sheet_id,
  (row) => row.title,
)

export const defaultShipper = async () => (await shipperList()).data.find((row) => row.is_default === 1)
