import { codePicture } from '../pictures'
import { Refusal, type Call } from '../handlers'

/** Returns a staff member's poster as a picture: a QR code for new customers, with the staff member's name below it. */
export async function poster({ shop, staff }: Call, manage_id: unknown, colour: string, line: string, path: string): Promise<string> {
  if (Number(manage_id) !== staff.manage_id) throw new Refusal('没有权限')
  const code = await codePicture(`https://shop.example/${path}?shop_id=${shop.info.shop_id}&manage_id=${staff.manage_id}`)
  const text = (y: number, size: number, fill: string, words: string) =>
    `<text x="300" y="${y}" fill="${fill}" font-family="sans-serif" font-size="${size}" text-anchor="middle">${words.replace(/[<&]/g, '')}</text>`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="900" viewBox="0 0 600 900"><rect width="600" height="900" fill="${colour}"/>${text(130, 52, '#fff', shop.info.shop_name)}${text(200, 30, '#fff', line)}<rect x="90" y="260" width="420" height="520" rx="24" fill="#fff"/><image href="${code}" x="140" y="300" width="320" height="320"/>${text(680, 32, '#1d2129', staff.true_name)}${text(730, 24, '#86909c', '长按识别二维码')}</svg>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}
