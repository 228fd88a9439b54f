import { config } from './config'

/** Pictures come with a whole address or with their path on the server. */
export function pictureUrl(path: string): string {
  if (/^(https?:|data:|blob:)/.test(path)) return path
  return path.startsWith('/v3/') ? config.imageUrl.replace(/\/v3$/, '') + path : `${config.imageUrl}/${path.replace(/^\//, '')}`
}

/** The same, cut to a size by the server where it can: pictures are stored as large as photos. */
export function cutPicture(path: string, width: number, height = width): string {
  const address = pictureUrl(path)
  return /^(data|blob):|\?/.test(address) ? address : `${address}?imageView2/1/w/${width}/h/${height}`
}
