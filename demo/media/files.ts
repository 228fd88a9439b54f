import { randomUUID } from 'node:crypto'
import type { Context } from 'hono'
import * as mediaApi from '@/features/media/media.api'
import type { SpaceFile } from '@/features/media/media.api'
import { serveFile, videoCover } from '../pictures'
import { createRoutes, page, Refusal, type Call, type ServerRoute } from '../handlers'
import type { Shop, World } from '../world'
import { isWithin } from '../filters'

const PICTURES: Record<string, string> = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/gif': 'gif', 'image/webp': 'webp' }
const VIDEOS: Record<string, string> = { 'video/mp4': 'mp4', 'video/quicktime': 'mov', 'video/webm': 'webm' }

/** A file in the shop's picture or video space. */
export interface StoredFile extends SpaceFile {
  created: string
}

const route = (path: string, handler: ServerRoute['handler']): ServerRoute => ({ method: 'POST', path, handler, open: false })

export const fileRoutes: ServerRoute[] = [
  route('/upload/image', ({ file }, { world }) => storeUpload(world, file, PICTURES, 5)),
  route('/upload/imageSpace', async ({ file }, { world, shop, now }: Call) => {
    const file_url = await storeUpload(world, file, PICTURES, 5)
    shop.pictureSpace.unshift({ file_url, original_name: (file as File).name, created: now })
    return file_url
  }),
  route('/upload/video', async ({ file }, { world, shop, now }: Call) => {
    const file_url = await storeUpload(world, file, VIDEOS, 20)
    shop.videoSpace.unshift({ file_url, original_name: (file as File).name, created: now })
    return file_url
  }),
  ...createRoutes(mediaApi, {
    getSpaceGroupList: ({ type }) =>
      type === 1
        ? [
            { shop_space_group_id: GOODS_PICTURES, name: '商品图片' },
            { shop_space_group_id: UPLOADS, name: '我的上传' },
          ]
        : [],
    getSpaceAll({ type, shop_space_group_id, ...query }, { shop }) {
      const pictures = shop_space_group_id === UPLOADS ? shop.pictureSpace : goodsPictures(shop)
      return page(found(type === 1 ? pictures : [...shop.videoSpace, CLIP], query.name, query), query)
    },
    getItemImageList: ({ search: text, ...query }, { shop }) => page(found(goodsPictures(shop), text, query), query),
  }),
]

const GOODS_PICTURES = 1
const UPLOADS = 2
const CLIP: StoredFile = { file_url: '/v3/pictures/clip.mp4', original_name: '商品展示', created: '2026-01-05 10:00:00' }

/** Returns each goods picture once, named after one of the goods that use it. */
function goodsPictures({ goods }: Shop): StoredFile[] {
  const files = goods.flatMap(({ images, title }) =>
    images.map((file_url): [string, StoredFile] => [file_url, { file_url, original_name: title, created: CLIP.created }]),
  )
  return [...new Map(files).values()]
}

const found = (files: StoredFile[], text = '', { start = '', end = '' }: { start?: string; end?: string }) =>
  files.filter((file) => file.original_name.includes(text) && isWithin(file.created, start, end))

export function seedFiles(world: World): void {
  for (const shop of world.shops) Object.assign(shop, { pictureSpace: [], videoSpace: [], tasks: [] })
}

/** First bytes of each file type. They are checked, because a file's name and type can be faked. */
const BEGINNINGS: Record<string, RegExp> = {
  jpg: /^\xff\xd8\xff/,
  png: /^\x89PNG/,
  gif: /^GIF8/,
  webp: /^RIFF....WEBP/s,
  mp4: /^....ftyp/s,
  mov: /^....(ftyp|moov|wide|mdat)/s,
  webm: /^.E\xdf\xa3/s,
}

async function storeUpload(world: World, file: unknown, kinds: Record<string, string>, megabytes: number): Promise<string> {
  const kind = file instanceof File ? kinds[file.type] : undefined
  const refuse = () => new Refusal(`仅支持${Object.values(kinds).join('、')}格式的文件`)
  if (!(file instanceof File) || !kind) throw refuse()
  if (file.size >= megabytes * 1024 * 1024) throw new Refusal(`文件不能超过${megabytes}MB`)
  const content = Buffer.from(await file.arrayBuffer())
  if (!BEGINNINGS[kind].test(content.toString('latin1', 0, 16))) throw refuse()
  return storeFile(world, kind, file.type, content)
}

/** Stores a file and returns its address. It opens without a session, so its random name must be impossible to guess. */
export function storeFile(world: World, ending: string, type: string, content: Buffer): string {
  const name = `${randomUUID()}.${ending}`
  world.files[name] = { type, base64: content.toString('base64') }
  return `/v3/files/${name}`
}

export function storedFile(c: Context, world: World): Response {
  if (c.req.url.includes('?vframe')) return videoCover(c)
  const name = c.req.param('name')!
  const file = Object.hasOwn(world.files, name) && world.files[name]
  return file ? serveFile(c, new Uint8Array(Buffer.from(file.base64, 'base64')), file.type) : (c.notFound() as Response)
}
