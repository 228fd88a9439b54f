import { config } from './config'

/** Returns the URL of a picture. Servers send either the whole URL or a path. */
export function pictureUrl(path: string): string {
  if (/^(https?:|data:|blob:)/.test(path)) return path
  return path.startsWith('/v3/') ? config.imageUrl.replace(/\/v3$/, '') + path : `${config.imageUrl}/${path.replace(/^\//, '')}`
}

/** Returns the URL of a picture cut to this size, if the server can do that. The originals are as large as photos. */
export function thumbnailUrl(path: string, width: number, height = width): string {
  const address = pictureUrl(path)
  return /^(data|blob):|\?/.test(address) ? address : `${address}?imageView2/1/w/${width}/h/${height}`
}

/**
 * Fetches a file whose content the app reads. If a page has shown the picture, the browser's cache may hold a copy that lacks the
 * server's permission to read it. Then the file is fetched again.
 */
export const fetchContent = (url: string, options: RequestInit): Promise<Response> =>
  fetch(url, options).catch(() => fetch(url, { ...options, cache: 'reload' }))
