import { speechBlocks } from './speech'

/** Records the microphone: each block holds 40 ms of 16-bit sound at 16 kHz. */
export function jsRecorder(onBlock: (block: Int16Array) => void) {
  let isOn = false
  let stop = () => {}

  return {
    async recStart(): Promise<void> {
      isOn = true
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
      const context = new AudioContext()
      stop = () => {
        stream.getTracks().forEach((track) => track.stop())
        void context.close()
      }
      // Stopped while the phone was still asking for permission.
      if (!isOn) return stop()
      await context.audioWorklet.addModule(new URL('./tap.js', import.meta.url).href)
      if (!isOn) return
      const tap = new AudioWorkletNode(context, 'tap')
      const push = speechBlocks(context.sampleRate, onBlock)
      tap.port.onmessage = ({ data }: MessageEvent<Float32Array>) => isOn && push(data)
      // The recording isn't played back, because `tap` outputs silence.
      context.createMediaStreamSource(stream).connect(tap).connect(context.destination)
    },
    recStop(): void {
      if (!isOn) return
      isOn = false
      stop()
    },
  }
}
