/*
 * Runs in the page before the app. Adds the demo's Bluetooth devices to those that the browser offers:
 * they behave like real ones, but are connected by a WebSocket. Also adds a payment app.
 */
{
  const own = navigator.bluetooth
  const OTHER = '其他蓝牙设备'

  const gone = () => new DOMException('GATT Server is disconnected.', 'NetworkError')

  /** Returns the demo devices that are switched on. `undefined`: the app runs on a real supplier's server, which has none. */
  async function offered() {
    const answer = await fetch('/devices/offered').catch(() => undefined)
    return answer?.ok ? answer.json() : undefined
  }

  class Characteristic extends EventTarget {
    constructor(service, { uuid, ...properties }) {
      super()
      Object.assign(this, {
        service,
        uuid,
        properties: { write: false, writeWithoutResponse: false, notify: false, indicate: false, ...properties },
      })
    }
    writeValueWithResponse(bytes) {
      return this.service.device.gatt.send(bytes)
    }
    startNotifications() {
      this.service.device.gatt.take = (value) => {
        this.value = new DataView(value)
        this.dispatchEvent(new Event('characteristicvaluechanged'))
      }
      return Promise.resolve(this)
    }
  }

  class Server {
    waiting = []
    constructor(device) {
      this.device = device
    }
    get connected() {
      return this.socket?.readyState === WebSocket.OPEN
    }
    async connect() {
      const near = await offered()
      if (!near?.some(({ id }) => id === this.device.id)) throw gone()
      return new Promise((resolve, reject) => {
        const socket = new WebSocket(`${location.origin.replace('http', 'ws')}/devices/${this.device.id}`)
        socket.binaryType = 'arraybuffer'
        socket.onopen = () => resolve(this)
        // A text message confirms data that was sent, a binary message is a value that the device reports.
        socket.onmessage = ({ data }) => (typeof data === 'string' ? this.waiting.shift()?.resolve() : this.take?.(data))
        socket.onclose = () => {
          reject(gone())
          this.waiting.splice(0).forEach((write) => write.reject(gone()))
          if (this.socket === socket) this.device.dispatchEvent(new Event('gattserverdisconnected'))
        }
        this.socket = socket
      })
    }
    disconnect() {
      this.socket?.close()
    }
    send(bytes) {
      if (!this.connected) return Promise.reject(gone())
      this.socket.send(bytes)
      return new Promise((resolve, reject) => this.waiting.push({ resolve, reject }))
    }
    getPrimaryServices() {
      const services = this.device.services.map(({ uuid, characteristics }) => {
        const service = { device: this.device, uuid }
        const offered = characteristics.map((characteristic) => new Characteristic(service, characteristic))
        return Object.assign(service, { getCharacteristics: () => Promise.resolve(offered) })
      })
      return Promise.resolve(services)
    }
  }

  class Device extends EventTarget {
    constructor({ id, name, services }) {
      super()
      Object.assign(this, { id, name, services, gatt: new Server(this) })
    }
  }

  const known = new Map()

  /** Shows a dialog on top of the app, as the phone itself would, and resolves with the choice. */
  function ask(text, choices) {
    const dialog = document.body.appendChild(document.createElement('dialog'))
    dialog.style.cssText =
      'margin: auto; width: 300px; border: 0; border-radius: 12px; padding: 16px; font-size: 15px; white-space: pre-line'
    dialog.append(text)
    return new Promise((resolve) => {
      for (const choice of [...choices, { name: '取消' }]) {
        const button = dialog.appendChild(document.createElement('button'))
        button.textContent = choice.name
        button.style.cssText = 'display: block; width: 100%; height: 44px; text-align: left; color: #0052ff'
        button.onclick = () => resolve(choice)
      }
      dialog.oncancel = () => resolve({})
      dialog.showModal()
    }).finally(() => dialog.remove())
  }

  const bluetooth = {
    getAvailability: () => Promise.resolve(true),
    async requestDevice(options) {
      const wanted = options.filters?.map(({ name }) => name)
      const devices = await offered()
      if (!devices) return own.requestDevice(options)
      const choice = await ask('选择蓝牙设备（演示）', [
        ...devices.filter(({ name }) => !wanted || wanted.includes(name)),
        ...(own ? [{ name: OTHER }] : []),
      ])
      if (choice.name === OTHER) return own.requestDevice(options)
      if (!choice.id) throw new DOMException('User cancelled the requestDevice() chooser.', 'NotFoundError')
      if (!known.has(choice.id)) known.set(choice.id, new Device(choice))
      return known.get(choice.id)
    },
  }
  Object.defineProperty(navigator, 'bluetooth', { value: bluetooth, configurable: true })

  /** The demo's payment app. No real money is paid: only the demo's records change. */
  globalThis.paymentApp = {
    async pay(order) {
      const bill = await fetch(`/v3/payments/${order.prepayid}`).catch(() => undefined)
      if (!bill?.ok) throw new Error('订单不存在')
      const { title, price } = await bill.json()
      const { name } = await ask(`支付（演示）\n${title}  ￥${price}`, [{ name: '立即支付' }, { name: '余额不足' }])
      if (name === '余额不足') throw new Error('账户余额不足')
      if (name !== '立即支付') throw new Error('cancel')
      const answer = await fetch('/v3/payments', { method: 'POST', body: JSON.stringify(order) }).catch(() => undefined)
      if (!answer?.ok) throw new Error((await answer?.text()) ?? '没有收到支付结果，请核对余额')
    },
  }
}
