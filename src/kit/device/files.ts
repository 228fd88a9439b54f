import { toast } from '../toast'

/** Saves a picture to the phone. */
export async function savePicture(url: string): Promise<void> {
  const file = await download(url)
  if (!file) return
  saveFile(file, `${Date.now()}.${file.type.split('/')[1]?.split('+')[0] ?? 'png'}`)
  toast('保存成功')
}

/** Fetches a file; the user is told when it can't be had. */
export async function download(url: string): Promise<Blob | undefined> {
  try {
    const response = await fetch(url, { signal: AbortSignal.timeout(60_000) })
    if (!response.ok) throw new Error(`HTTP ${response.status}`)
    return await response.blob()
  } catch {
    toast('下载失败，请检查网络后重试')
  }
}

export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
