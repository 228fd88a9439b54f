import { writeFileSync } from 'node:fs'

const LEFT = ['0001101', '0011001', '0010011', '0111101', '0100011', '0110001', '0101111', '0111011', '0110111', '0001011']
const PARITY = ['000000', '001011', '001101', '001110', '010011', '011001', '011100', '010101', '010110', '011010']
const inverted = (bars: string) => [...bars].map((bar) => (bar === '1' ? '0' : '1')).join('')

/** The black and white bars of an EAN-13 code. */
function barsOf(code: string): string {
  const [first, ...digits] = [...code].map(Number)
  const left = digits
    .slice(0, 6)
    .map((digit, index) => (PARITY[first][index] === '0' ? LEFT[digit] : [...inverted(LEFT[digit])].reverse().join('')))
  const right = digits.slice(6).map((digit) => inverted(LEFT[digit]))
  return `101${left.join('')}01010${right.join('')}101`
}

/** Writes a video for Chromium's fake camera that shows the codes one after the other. */
export function film(file: string, codes: string[], seconds: number): void {
  const [width, height, bar] = [640, 480, 4]
  const grey = Buffer.alloc((width * height) / 2, 128)
  const frames = codes.map((code) => {
    const bars = barsOf(code)
    const line = Buffer.alloc(width, 235)
    const start = Math.floor((width - bars.length * bar) / 2)
    for (let x = 0; x < bars.length * bar; x++) if (bars[Math.floor(x / bar)] === '1') line[start + x] = 16
    const rows = Array.from({ length: height }, (_, y) => (y > 120 && y < 360 ? line : Buffer.alloc(width, 235)))
    return Buffer.concat([Buffer.from('FRAME\n'), ...rows, grey])
  })
  const shown = frames.flatMap((frame) => Array.from({ length: seconds * 5 }, () => frame))
  writeFileSync(file, Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F5:1 Ip A1:1 C420jpeg\n`), ...shown]))
}
