import { byStatus, type StoredKind } from '@/features/document/kind'
import { confirmExceeded } from '@/features/document/lines/stockHints'
import { navigateTo } from '@/kit/pages'
import { StockStatus, cancelPutinStock, deletePutinStock, examinePutinStock, type StockRecord } from './putin.api'
import { cancelAddStockOut, deleteStockOut, examineStockOut } from './putout.api'
import { ReplenishmentStatus, cancelReplenish, deleteReplenish, replenishExamine, type Replenishment } from './replenish.api'
import { CountStatus, cancelCheckInventory, editCheckInventory, type CountedLine, type StockCount } from './stock.api'
import { TransferStatus, cancelTransfer, transferInvalid, transferOutStock, type Transfer } from './transfer.api'

/** The statuses of saved stock documents, and the actions that are possible in each. */

export const storedPutin: StoredKind<StockRecord> = {
  kind: 'putin',
  name: '入库单',
  stored: {
    right: ['stock_putinstorage', 'stock_inventory'],
    status: byStatus({ 0: ['待入库', 'text-warn'], 1: ['已入库', 'text-brand'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      {
        name: '取消',
        right: 'stock_putinstorage',
        when: ({ status }) => status === StockStatus.waiting,
        ask: '确定取消该入库单吗?',
        send: ({ stock_sn }) => cancelPutinStock({ stock_sn }),
      },
      {
        name: '入库',
        right: 'stock_putinstorage',
        when: ({ status }) => status === StockStatus.waiting,
        ask: '确认将该入库单进行入库操作?',
        check: ({ stock_id }) => confirmExceeded({ type: 1, document_id: stock_id }),
        send: ({ stock_sn }) => examinePutinStock({ stock_sn }),
        next: true,
      },
      {
        name: '删除',
        when: ({ status }) => status === StockStatus.cancelled,
        inList: true,
        ask: '是否确定删除?',
        send: ({ stock_sn }) => deletePutinStock({ stock_sn }),
        closesPage: true,
      },
    ],
  },
}

export const storedPutout: StoredKind<StockRecord> = {
  kind: 'putout',
  name: '出库单',
  stored: {
    right: ['stock_putoutstorage', 'stock_inventory'],
    status: byStatus({ 0: ['待审核', 'text-warn'], 1: ['已审核', 'text-brand'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      {
        name: '取消',
        right: 'stock_putoutstorage',
        when: ({ status }) => status === StockStatus.waiting,
        ask: '是否取消该出库单吗?',
        send: ({ stock_sn }) => cancelAddStockOut({ stock_sn }),
      },
      {
        name: '出库',
        right: 'stock_putoutstorage',
        when: ({ status }) => status === StockStatus.waiting,
        ask: '确认将该出库单进行出库操作?',
        send: ({ stock_sn }) => examineStockOut({ stock_sn }),
        next: true,
      },
      {
        name: '删除',
        when: ({ status }) => status === StockStatus.cancelled,
        inList: true,
        ask: '是否确定删除?',
        send: ({ stock_sn }) => deleteStockOut({ stock_sn }),
        closesPage: true,
      },
    ],
  },
}

/** `lines` are only there on the detail page, which loads them. Without them a count can't be approved. */
export const storedCount: StoredKind<Pick<StockCount, 'check_sn' | 'check_inventory_id' | 'status'> & { lines?: CountedLine[] }> = {
  kind: 'check',
  name: '盘点单',
  stored: {
    right: 'stock_check',
    status: byStatus({ 0: ['待审核', 'text-warn'], 10: ['已审核', 'text-brand'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      {
        name: '撤回',
        when: ({ status }) => status === CountStatus.review,
        ask: '确认撤回该盘点单?',
        send: ({ check_sn }) => cancelCheckInventory({ check_sn }),
        closesPage: true,
      },
      {
        name: '审核',
        when: ({ status }) => status === CountStatus.review,
        ask: '确认审核该盘点单?',
        check: ({ check_inventory_id }) => confirmExceeded({ type: 3, document_id: check_inventory_id }),
        send: ({ check_sn, lines }) => editCheckInventory({ check_sn, item_info: lines! }),
        closesPage: true,
        next: true,
      },
    ],
  },
}

export const storedTransfer: StoredKind<Transfer> = {
  kind: 'transfer',
  name: '调拨单',
  stored: {
    right: 'stock_allot',
    status: byStatus({
      1: ['待出库', 'text-warn'],
      2: ['待入库', 'text-brand'],
      3: ['已完成', 'text-ok'],
      [-1]: ['已取消', 'text-mute'],
      [-2]: ['已作废', 'text-mute'],
    }),
    actions: [
      {
        name: '拒绝',
        when: ({ status }) => status === TransferStatus.waiting,
        ask: '确定拒绝该调拨单？',
        send: ({ transfer_sn }) => cancelTransfer({ transfer_sn }),
        closesPage: true,
      },
      {
        name: '调拨出库',
        when: ({ status }) => status === TransferStatus.waiting,
        ask: '确定调拨出库？',
        send: ({ transfer_sn }) => transferOutStock({ transfer_sn }),
        closesPage: true,
        next: true,
      },
      {
        name: '作废',
        when: ({ status }) => status === TransferStatus.underWay,
        ask: '确定作废该调拨单？',
        send: ({ transfer_sn }) => transferInvalid({ transfer_sn }),
        closesPage: true,
      },
      {
        name: '调拨入库',
        when: ({ status }) => status === TransferStatus.underWay,
        open: ({ transfer_sn, in_warehouse_id }) =>
          navigateTo('pages/stock/stock-allot/in-stock/index', { transfer_sn, warehouse_id: in_warehouse_id }),
        next: true,
      },
    ],
  },
}

export const storedReplenishment: StoredKind<Replenishment> = {
  kind: 'replenish',
  name: '补货单',
  stored: {
    right: 'stock_replenish',
    status: byStatus({ 0: ['未生成', 'text-warn'], 1: ['已生成', 'text-brand'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      {
        name: '取消',
        when: ({ status }) => status === ReplenishmentStatus.open,
        ask: '确定取消该补货单吗？',
        send: ({ replen_sn }) => cancelReplenish({ replen_sn }),
        closesPage: true,
      },
      {
        name: '生成入库单',
        when: ({ status }) => status === ReplenishmentStatus.open,
        ask: '确定生成该补货单的入库单吗？',
        send: ({ replen_sn }) => replenishExamine({ replen_sn }),
        closesPage: true,
        next: true,
      },
      {
        name: '删除',
        when: ({ status }) => status === ReplenishmentStatus.cancelled,
        ask: '确定删除该补货单吗？',
        send: ({ replen_sn }) => deleteReplenish({ replen_sn }),
        closesPage: true,
      },
    ],
  },
}
