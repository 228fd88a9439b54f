/** Why goods come into a warehouse or leave it. */
export interface MoveReason {
  /** its code in documents */
  intype: number
  name: string
  /** Staff can choose it when they enter a document. The other reasons are for documents that the server creates. */
  byHand?: true
}

const reasons = <Key extends string>(rows: Record<Key, MoveReason>) => rows

export const REASONS = {
  in: reasons({
    purchase: { intype: 0, name: '采购入库', byHand: true },
    return: { intype: 1, name: '退货入库' },
    other: { intype: 2, name: '其他入库', byHand: true },
    gain: { intype: 3, name: '盘盈入库' },
    transfer: { intype: 4, name: '调拨入库' },
    replenish: { intype: 5, name: '补货入库' },
    batch: { intype: 6, name: '批量入库' },
    undone: { intype: 7, name: '系统退回' },
  }),
  out: reasons({
    sale: { intype: 0, name: '销售出库' },
    loss: { intype: 1, name: '盘亏出库' },
    transfer: { intype: 2, name: '调拨出库' },
    other: { intype: 3, name: '其他出库', byHand: true },
    purchaseReturn: { intype: 4, name: '采购退货出库' },
    damage: { intype: 5, name: '报损出库', byHand: true },
  }),
}

export type StockWay = keyof typeof REASONS
export type ReasonFor<W extends StockWay> = keyof (typeof REASONS)[W]

export const reasonsFor = (way: StockWay) => Object.values<MoveReason>(REASONS[way])
