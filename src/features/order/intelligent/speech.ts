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

/** "土豆三斤" as "土豆3斤". Tens and hundreds stay as they are said. */
export const replaceChineseNumbers = (text: string) => text.replace(/[零一二两俩三四五六七八九]/g, (word) => DIGITS[word])

/** What the dictation service says of the sound so far. */
export interface Message {
  /** 0 = fine */
  code: number
  data?: {
    /** 2 = nothing more comes */
    status: number
    result?: {
      ws: { cw: { w: string }[] }[]
      /** "apd" follows what was said before, "rpl" corrects the piece before it */
      pgs?: string
    }
  }
}

/** `settled` stands, `text` is all that was heard. */
export interface Heard {
  settled: string
  text: string
}

export function renderResult({ settled, text }: Heard, { data }: Message): Heard {
  if (!data?.result) return { settled, text }
  const { ws, pgs } = data.result
  const piece = ws.map(({ cw }) => cw[0]?.w ?? '').join('')
  if (pgs === undefined) return { settled: settled + piece, text: settled + piece }
  const before = pgs === 'apd' ? text : settled
  return { settled: before, text: before + piece }
}

const RATE = 16_000
/** 40 ms */
const BLOCK = 640

/** Turns sound of any rate, as it comes, into blocks of 16-bit samples at 16 kHz. What doesn't fill a block is left out. */
export function speechBlocks(rate: number, take: (block: Int16Array) => void): (samples: Float32Array) => void {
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
      take(block)
      block = new Int16Array(BLOCK)
      filled = 0
    }
    rest = sound.slice(Math.floor(from))
    from %= 1
  }
}
