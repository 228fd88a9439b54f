/// <reference types="web-bluetooth" />
import { confirm } from '../dialog'
import { toast } from '../toast'

/** A printer or scale near the phone. */
export interface Device {
  name: string
  deviceId: string
}

/** The characteristic of a device that receives or sends bytes. */
export interface Channel {
  serviceId: string
  characteristicId: string
}

export interface OfferedChannel extends Channel {
  writes: boolean
  notifies: boolean
}

export interface Connection {
  /** In the device's own order. */
  channels: OfferedChannel[]
  /** Sends the bytes in pieces of at most `pieceSize`, one after the other. Rejects if one doesn't arrive. */
  write(to: Channel, bytes: Uint8Array, pieceSize: number): Promise<void>
  listen(to: Channel, take: (bytes: Uint8Array) => void): Promise<void>
  close(): void
}

/** An error whose message is shown to the user, e.g. why there is no connection. */
export class DeviceFailure extends Error {}

/**
 * Browsers only allow access to services that are listed in advance. These carry the serial connections of printers, scales and
 * common chips.
 */
const SERVICES = [
  0x18f0,
  0xff00,
  0xff80,
  0xffb0,
  0xffe0,
  0xffe5,
  0xfff0,
  0xae00,
  0xae30,
  0xaf30,
  0xfee7,
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  '6e400001-b5a3-f393-e0a9-e50e24dcca9e',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  '0000fee7-0000-1000-8000-00805f9b34fb',
]

const CONNECT_TIMEOUT = 20_000
const WRITE_TIMEOUT = 10_000
const SAFE_PIECE_SIZE = 20
/** Shortest time between two pieces in milliseconds, because printers have a small buffer. */
const PIECE_INTERVAL = 40
const RETRIES = 5
const RETRY_AFTER = 80

const picked = new Map<string, BluetoothDevice>()

/** Returns why Bluetooth isn't available, as a message for the user, or '' if it is. */
export const whyNoBluetooth = () =>
  navigator.bluetooth
    ? ''
    : isSecureContext
      ? '此浏览器不支持蓝牙，请在安卓手机上用Chrome浏览器打开'
      : '蓝牙需要安全连接，请用https开头的网址打开本应用'

/**
 * Lets the user pick a device from the browser's own list: all nearby devices, or those called `name`. `undefined`: the user
 * cancelled, or has been told why there is no list.
 */
export async function findDevice(name?: string): Promise<Device | undefined> {
  const { bluetooth } = navigator
  if (!bluetooth) return void toast(whyNoBluetooth(), 4000)
  if (!(await bluetooth.getAvailability())) {
    if (!(await confirm({ title: '提示', message: '蓝牙功能未开启,请手动开启蓝牙功能' }))) toast('请开启蓝牙后继续使用该功能', 3000)
    return
  }
  try {
    const device = await bluetooth.requestDevice({
      ...(name ? { filters: [{ name }] } : { acceptAllDevices: true }),
      optionalServices: SERVICES,
    })
    picked.set(device.id, device)
    return { name: device.name || device.id, deviceId: device.id }
  } catch (error) {
    // `NotFoundError`: the user has closed the list.
    if ((error as Error).name !== 'NotFoundError') toast('无法搜索蓝牙设备，请检查蓝牙权限后重试', 3000)
  }
}

/** Whether the device can be connected without being picked again. */
export const canReconnect = ({ deviceId }: Device) => picked.has(deviceId)

/** Connects a device that the user has picked since the app started. `lost` is called when it disconnects by itself. */
export async function connectDevice({ deviceId }: Device, lost: () => void): Promise<Connection> {
  const device = picked.get(deviceId)
  const gatt = device?.gatt
  if (!device || !gatt) throw new DeviceFailure('连接蓝牙失败')
  let characteristics: BluetoothRemoteGATTCharacteristic[]
  try {
    characteristics = await withTimeout(CONNECT_TIMEOUT, open(gatt), '连接蓝牙超时')
  } catch (error) {
    gatt.disconnect()
    throw error
  }

  const disconnect = () => {
    device.removeEventListener('gattserverdisconnected', onDisconnect)
    gatt.disconnect()
  }
  const onDisconnect = () => {
    disconnect()
    lost()
  }
  device.addEventListener('gattserverdisconnected', onDisconnect)

  const characteristicOf = ({ serviceId, characteristicId }: Channel) => {
    const found = characteristics.find(({ uuid, service }) => uuid === characteristicId && service.uuid === serviceId)
    if (!found) throw new DeviceFailure('获取特征值失败')
    return found
  }
  /** Largest piece to send. Reduced if the first piece fails, because the device may only accept small ones. */
  let maxPieceSize = Infinity

  return {
    channels: characteristics.map(({ uuid, service, properties }) => ({
      serviceId: service.uuid,
      characteristicId: uuid,
      writes: properties.write || properties.writeWithoutResponse,
      notifies: properties.notify || properties.indicate,
    })),
    async write(to, bytes, pieceSize) {
      const target = characteristicOf(to)
      const writePiece = (piece: Uint8Array<ArrayBuffer>) =>
        withTimeout(
          WRITE_TIMEOUT,
          target.properties.write ? target.writeValueWithResponse(piece) : target.writeValueWithoutResponse(piece),
          '打印异常，请重试',
        )
      let failures = 0
      for (let sent = 0; sent < bytes.length;) {
        const size = Math.min(pieceSize, maxPieceSize)
        try {
          await Promise.all([writePiece(bytes.slice(sent, sent + size)), pause(PIECE_INTERVAL)])
          sent += size
          failures = 0
        } catch (error) {
          if (!gatt.connected || failures++ === RETRIES) throw error
          if (!sent && size > SAFE_PIECE_SIZE) maxPieceSize = SAFE_PIECE_SIZE
          else await pause(RETRY_AFTER)
        }
      }
    },
    async listen(to, take) {
      const source = characteristicOf(to)
      source.addEventListener('characteristicvaluechanged', () => take(new Uint8Array(source.value!.buffer)))
      await source.startNotifications()
    },
    close: disconnect,
  }
}

async function open(gatt: BluetoothRemoteGATTServer): Promise<BluetoothRemoteGATTCharacteristic[]> {
  await gatt.connect().catch(fail('连接蓝牙失败'))
  const services = await gatt.getPrimaryServices().catch(fail('获取设备服务失败，请重试'))
  // A service without characteristics rejects this request.
  const characteristics = await Promise.all(services.map((service) => service.getCharacteristics().catch(() => [])))
  if (!characteristics.flat().length) throw new DeviceFailure('获取特征值失败，请重试')
  return characteristics.flat()
}

const fail = (text: string) => (): never => {
  throw new DeviceFailure(text)
}

const pause = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

async function withTimeout<T>(milliseconds: number, work: Promise<T>, failure: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => (timer = setTimeout(() => reject(new DeviceFailure(failure)), milliseconds)))
  try {
    return await Promise.race([work, late])
  } finally {
    clearTimeout(timer)
  }
}
