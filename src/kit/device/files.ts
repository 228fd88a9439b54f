import { config } from '../config'
import { fetchContent, pictureUrl } from '../picture'
import { storage } from '../storage'
import { toast } from '../toast'
import { platform } from './platform'

/** Saves pictures to the phone. Returns whether they were saved. On an iPhone, only the share sheet can save them to the album. */
export const savePicture = (...pictures: (string | Blob)[]): Promise<boolean> => shareOrSave(pictures, platform === 'ios')

/** Shares pictures as files. If the browser can't do that, they are saved, so that the user can send them from the phone. */
export const sharePicture = (...pictures: (string | Blob)[]): Promise<boolean> => shareOrSave(pictures, true)

async function shareOrSave(pictures: (string | Blob)[], bySheet: boolean): Promise<boolean> {
  const found = await Promise.all(pictures.map(fileOf))
  if (found.includes(undefined)) return false
  const files = found.map((file, at) => new File([file!], nameOf(file!, at), { type: file!.type }))
  const save = () => {
    for (const file of files) saveFile(file, file.name)
    toast('保存成功')
    return true
  }
  if (!bySheet || !navigator.canShare?.({ files })) return save()
  try {
    await navigator.share({ files })
    return true
  } catch (error) {
    // After a long download, the browser refuses to share without another tap: save the files instead.
    return (error as Error).name !== 'AbortError' && save()
  }
}

const fileOf = async (picture: string | Blob) => (picture instanceof Blob ? picture : download(pictureUrl(picture)))

const nameOf = (file: Blob, at = 0) => `${Date.now() + at}.${file.type.split('/')[1]?.split('+')[0] ?? 'png'}`

/** Downloads a file. `undefined`: it failed, and the user has seen a message. */
export async function download(url: string): Promise<Blob | undefined> {
  try {
    const response = await fetchContent(url, { headers: headersFor(url), signal: AbortSignal.timeout(60_000) })
    if (!response.ok) throw new Error(`HTTP ${response.status}`)
    return await response.blob()
  } catch {
    toast('下载失败，请检查网络后重试')
  }
}

/** Only the supplier's own server gets the token. */
function headersFor(url: string): Record<string, string> {
  const { href } = new URL(url, location.href)
  const token = storage.get('token')
  return token && href.startsWith(new URL(`${config.baseUrl}/`, location.href).href) ? { Authorization: token } : {}
}

export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
