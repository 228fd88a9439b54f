const DIGITS: Record<string, string> = {
  零: '0',
  一: '1',
  二: '2',
  两: '2',
  俩: '2',
  三: '3',
  四: '4',
  五: '5',
  六: '6',
  七: '7',
  八: '8',
  九: '9',
}

/** Turns "土豆三斤" into "土豆3斤". The words for ten and hundred stay as they are. */
export const replaceChineseNumbers = (text: string) => text.replace(/[零一二两俩三四五六七八九]/g, (word) => DIGITS[word])

/** A message of the dictation service, with the text that it has recognised. */
export interface Message {
  /** 0 = fine */
  code: number
  data?: {
    /** 2 = last message */
    status: number
    result?: {
      ws: { cw: { w: string }[] }[]
      /** "apd" = appends to the text so far, "rpl" = replaces the piece before it */
      pgs?: string
    }
  }
}

/** `text` is the whole text so far. `finalText` is the part of it that no longer changes. */
export interface Heard {
  finalText: string
  text: string
}

export function renderResult({ finalText, text }: Heard, { data }: Message): Heard {
  if (!data?.result) return { finalText, text }
  const { ws, pgs } = data.result
  const piece = ws.map(({ cw }) => cw[0]?.w ?? '').join('')
  if (pgs === undefined) return { finalText: finalText + piece, text: finalText + piece }
  const before = pgs === 'apd' ? text : finalText
  return { finalText: before, text: before + piece }
}

const RATE = 16_000
/** samples in 40 ms */
const BLOCK = 640

/** Converts sound of any sample rate into blocks of 16-bit samples at 16 kHz. A last block that isn't full is dropped. */
export function speechBlocks(rate: number, onBlock: (block: Int16Array) => void): (samples: Float32Array) => void {
  const step = rate / RATE
  let rest = new Float32Array()
  /** where the next sample begins in `rest` */
  let from = 0
  let block = new Int16Array(BLOCK)
  let filled = 0

  return (samples) => {
    const sound = new Float32Array(rest.length + samples.length)
    sound.set(rest)
    sound.set(samples, rest.length)
    for (; from + step <= sound.length; from += step) {
      const first = Math.floor(from)
      const end = Math.max(Math.floor(from + step), first + 1)
      let total = 0
      for (let index = first; index < end; index++) total += sound[index]
      block[filled++] = Math.max(-1, Math.min(1, total / (end - first))) * 32_767
      if (filled < BLOCK) continue
      onBlock(block)
      block = new Int16Array(BLOCK)
      filled = 0
    }
    rest = sound.slice(Math.floor(from))
    from %= 1
  }
}
