import type { Context } from 'hono'
import { Refusal, type Call, type Route } from '../serve'
import { nextId, type World } from '../world'

const KINDS: Record<string, string> = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/gif': 'gif', 'image/webp': 'webp' }
const MEGABYTES = 5

const route = (path: string, handler: Route['handler']): Route => ({ method: 'POST', path, handler, open: false })

export const fileRoutes: Route[] = [
  route('/upload/image', ({ file }, { world }) => storePicture(world, file)),
  route('/upload/imageSpace', async ({ file }, { world, shop }: Call) => {
    const file_url = await storePicture(world, file)
    shop.pictureSpace.unshift({ file_url, original_name: (file as File).name })
    return file_url
  }),
]

export function seedFiles(world: World): void {
  for (const shop of world.shops) Object.assign(shop, { pictureSpace: [], tasks: [] })
}

async function storePicture(world: World, file: unknown): Promise<string> {
  if (!(file instanceof File) || !KINDS[file.type]) throw new Refusal('仅支持jpg、png、gif、webp格式的图片')
  if (file.size >= MEGABYTES * 1024 * 1024) throw new Refusal(`图片不能超过${MEGABYTES}MB`)
  return storeFile(world, `${nextId(world)}.${KINDS[file.type]}`, file.type, Buffer.from(await file.arrayBuffer()))
}

/** Keeps a file and answers with its address. */
export function storeFile(world: World, name: string, type: string, content: Buffer): string {
  world.files[name] = { type, base64: content.toString('base64') }
  return `/v3/files/${encodeURIComponent(name)}`
}

export function storedFile(c: Context, world: World): Response {
  const file = world.files[c.req.param('name')!]
  return file ? c.body(new Uint8Array(Buffer.from(file.base64, 'base64')), 200, { 'Content-Type': file.type }) : c.notFound() as Response
}
