import { computed, ref, shallowRef } from 'vue'
import {
  canReconnect,
  connectDevice,
  DeviceFailure,
  findDevice,
  type Channel,
  type Connection,
  type Device,
  type OfferedChannel,
} from '@/kit/device/bluetooth'
import { confirm } from '@/kit/dialog'
import { readRecord, storage } from '@/kit/storage'
import { toast, waitFor } from '@/kit/toast'

/** What the phone remembers of a device. Devices are stored by their names. */
export interface KnownDevice extends Device, Channel {}

/** Manages the connection to the app's printer or to its scale. There is one of each at a time. */
export function deviceLink<D extends KnownDevice>(options: {
  /** storage key of the known devices */
  key: string
  /** what the device is for: "打印" */
  name: string
  isSuitable: (channel: OfferedChannel) => boolean
  /** Picks the default from the suitable channels. The user can choose another one later. */
  chooseChannel: (channels: OfferedChannel[], name: string) => OfferedChannel
  /** Default settings of a new device. */
  defaultSettings?: (name: string) => Omit<D, keyof KnownDevice>
  onConnect?: (connection: Connection, device: D) => unknown
}) {
  const knownDevices = shallowRef(readRecord<Record<string, D>>(options.key) ?? {})
  const connection = shallowRef<Connection>()
  const name = ref('')
  const isSearching = ref(false)

  /** The connected device with its settings. */
  const device = computed(() => (connection.value ? knownDevices.value[name.value] : undefined))
  const channels = computed(() => connection.value?.channels.filter(options.isSuitable) ?? [])

  function saveDevice(entry: D): void {
    // Another window of the app may have stored other devices meanwhile.
    knownDevices.value = { ...readRecord<Record<string, D>>(options.key), [entry.name]: entry }
    storage.set(options.key, JSON.stringify(knownDevices.value))
  }

  function disconnect(): void {
    connection.value?.close()
    connection.value = undefined
  }

  function onDisconnect(): void {
    connection.value = undefined
    void confirm({ message: `${options.name}设备已断开连接，请重新连接！`, noCancel: true })
  }

  async function link(found: Device): Promise<void> {
    disconnect()
    let opened: Connection | undefined
    try {
      opened = await connectDevice(found, onDisconnect)
      const suitable = opened.channels.filter(options.isSuitable)
      if (!suitable.length) throw new DeviceFailure(`该设备不支持${options.name}`)
      const stored = knownDevices.value[found.name]
      const { serviceId, characteristicId } =
        suitable.find((channel) => isSame(channel, stored)) ?? options.chooseChannel(suitable, found.name)
      const entry = { ...options.defaultSettings?.(found.name), ...stored, ...found, serviceId, characteristicId } as D
      saveDevice(entry)
      name.value = found.name
      connection.value = opened
      await options.onConnect?.(opened, entry)
    } catch (error) {
      opened?.close()
      if (!(error instanceof DeviceFailure)) throw error
      toast(error.message)
    }
  }

  /**
   * Lets the user pick a device and connects it. With `wanted`, only devices of that name are offered. A device that was
   * already picked since the app started is connected without asking.
   */
  async function connect(wanted?: Device): Promise<void> {
    if (isSearching.value) return
    isSearching.value = true
    try {
      const found = wanted && canReconnect(wanted) ? { name: wanted.name, deviceId: wanted.deviceId } : await findDevice(wanted?.name)
      if (found) await waitFor(link(found), '连接中...')
    } finally {
      isSearching.value = false
    }
  }

  return {
    knownDevices,
    device,
    connection,
    channels,
    isSearching,
    connect,
    disconnect,
    /** Changes settings of the connected device. */
    changeSettings: (change: Partial<D>) => void (device.value && saveDevice({ ...device.value, ...change })),
  }
}

const isSame = (a: Channel, b?: Channel) => a.serviceId === b?.serviceId && a.characteristicId === b.characteristicId
