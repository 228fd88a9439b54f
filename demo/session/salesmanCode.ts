import type { Context } from 'hono'
import { codeFile } from '../pictures'
import type { World } from '../world'

/** Returns a salesman's QR code as a picture. It needs no session, because browsers load pictures without the token. */
export async function salesmanCode(c: Context, { shops }: World): Promise<Response> {
  const { shop_id, manage_id, qrcode_type = '' } = c.req.query()
  const shop = shops.find((row) => row.info.shop_id === Number(shop_id))
  const path = { H5: 'web', wechat_mini: 'mini' }[qrcode_type]
  if (!path || !shop?.staff.some((row) => row.manage_id === Number(manage_id) && row.is_salesman === 1)) return c.notFound()
  const code = await codeFile(`https://shop.example/${path}/?shop_id=${Number(shop_id)}&manage_id=${Number(manage_id)}`)
  return c.body(Buffer.from(code, 'base64'), 200, { 'Content-Type': 'image/png' })
}
