import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { stayAwake } from '@/kit/device/awake'
import { confirm } from '@/kit/dialog'
import { navigateTo } from '@/kit/pages'
import { toast } from '@/kit/toast'
import { cpclLabel, cpclReceipt, type Label } from './commands/cpcl'
import { escpos } from './commands/escpos'
import type { ReceiptLine } from './commands/lines'
import { deviceLink, type KnownDevice } from './deviceLink'
import { equipmentsConfig, modelNameOf, type PrinterSettings } from './models'

export interface KnownPrinter extends KnownDevice, Partial<PrinterSettings> {}

/** Number of bytes that are sent at once. ESC/POS printers accept fewer. */
const PIECE_SIZE = { ESC: 20, CPCL: 100 }

const modelOf = (name = '') => equipmentsConfig[modelNameOf(name)]

/**
 * The app's Bluetooth printer. Jobs are printed one after the other. Each returns whether it was printed completely; if not,
 * the user has already been told.
 */
export const usePrinter = defineStore('printer', () => {
  const link = deviceLink<KnownPrinter>({
    key: 'printSetting',
    name: '打印',
    isSuitable: ({ writes }) => writes,
    chooseChannel: (channels, name) => channels.at(modelOf(name).characteristics === 'last' ? -1 : 0)!,
    defaultSettings: (name) => {
      const { system, type, pageSize, count } = modelOf(name)
      return { system, type, pageSize, count }
    },
  })

  /** Settings of the connected printer. What the user hasn't set comes from its model. */
  const settings = computed<PrinterSettings>(() => {
    const { name, system, type, pageSize, count } = link.device.value ?? {}
    const model = modelOf(name)
    return {
      system: system || model.system,
      type: type || model.type,
      pageSize: Number(pageSize) || model.pageSize,
      count: Number(count) || model.count,
    }
  })

  let last: Promise<unknown> = Promise.resolve()
  const waiting = ref(0)

  function print(build: (settings: PrinterSettings) => Uint8Array | Promise<Uint8Array>): Promise<boolean> {
    waiting.value++
    const job = last.then(async () => {
      const connection = link.connection.value
      if (!connection) return false
      if (settings.value.type === 'label' && settings.value.system === 'ESC') {
        toast('该设备不支持打印')
        return false
      }
      try {
        await connection.write(link.device.value!, await build(settings.value), PIECE_SIZE[settings.value.system])
        return true
      } catch (error) {
        console.warn(error)
        // If the connection was lost, the user has already been told.
        if (link.connection.value) toast('打印异常，请重试')
        return false
      }
    })
    last = stayAwake(job).finally(() => waiting.value--)
    return job
  }

  return {
    ...link,
    settings,
    /** A job is being printed. It continues whatever the user does meanwhile. */
    isPrinting: computed(() => waiting.value > 0),
    printReceipt: (lines: ReceiptLine[] | Promise<ReceiptLine[]>) =>
      print(async (to) => (to.system === 'ESC' ? escpos : cpclReceipt)(await lines, to)),
    /**
     * Prints a label, which is created right before. Receipt printers print its texts one below the other. If it can't be created,
     * for example because its template is malformed, it counts as not printed.
     */
    printLabel: (create: () => Label) =>
      print((to) => (to.type === 'label' ? cpclLabel(create()) : (to.system === 'ESC' ? escpos : cpclReceipt)(asReceipt(create()), to))),
    /** Returns whether a printer is connected. If not, offers to open the page where one can be connected. */
    async isReady(): Promise<boolean> {
      if (link.connection.value) return true
      if (await confirm({ message: '未连接设备,是否进行蓝牙搜索连接设备?', confirmText: '是', cancelText: '否' }))
        void navigateTo('pages/home/blue-tooth/index')
      return false
    },
  }
})

const asReceipt = ({ items }: Label): ReceiptLine[] =>
  items.map(({ text, isBarcode, size, align }) => (isBarcode ? { kind: 'barcode', value: text } : { kind: 'text', text, size, align }))
