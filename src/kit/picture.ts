import { config } from './config'

/** Pictures come with a whole address or with their path on the server. */
export function pictureUrl(path: string): string {
  if (/^(https?:|data:|blob:)/.test(path)) return path
  return path.startsWith('/v3/') ? config.imageUrl.replace(/\/v3$/, '') + path : `${config.imageUrl}/${path.replace(/^\//, '')}`
}
