/** Collects the microphone's samples and posts them to the page about 30 times a second. */
registerProcessor(
  'tap',
  class extends AudioWorkletProcessor {
    held = new Float32Array(1280)
    filled = 0

    process([[samples]]) {
      if (!samples) return true
      this.held.set(samples, this.filled)
      this.filled += samples.length
      if (this.filled === this.held.length) {
        this.port.postMessage(this.held)
        this.filled = 0
      }
      return true
    }
  },
)
