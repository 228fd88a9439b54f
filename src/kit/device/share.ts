import { toast } from '../toast'

/** What another app shows of a shared record. */
export interface ShareCard {
  title: string
  summary?: string
  /** A small picture for the card. */
  imageUrl?: string
  /** The page that the card opens. */
  href: string
  /** The page of the shop's mini program that the card opens. Without a mini program, it opens `href`. */
  miniProgram?: { id: string; path: string }
}

/** A chat or the timeline of the chat app, or the phone's share sheet, where the user chooses. */
export type ShareTarget = 'chat' | 'timeline' | 'sheet'

/**
 * Shares a card. Returns whether it was shared. Browsers only have the share sheet. Without that, the text and the link are
 * copied, so that the user can paste them.
 */
export async function share({ title, summary = '', href }: ShareCard, _target: ShareTarget): Promise<boolean> {
  const text = `${title} ${summary}`.trim()
  if (!navigator.share) return copyText(`${text}\n${href}`, '已复制，可粘贴到聊天中发送')
  try {
    await navigator.share({ title, text, url: href })
    return true
  } catch (error) {
    if ((error as Error).name === 'AbortError') return false
    return copyText(`${text}\n${href}`, '已复制，可粘贴到聊天中发送')
  }
}

/** Copies a text to the clipboard and tells the user. */
export async function copyText(text: string, done = '复制成功'): Promise<boolean> {
  const copied = text !== '' && ((await writeClipboard(text)) || copySelection(text))
  toast(copied ? done : '复制失败')
  return copied
}

async function writeClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false
  }
}

/** Without https there is no clipboard, but a selection can still be copied. */
function copySelection(text: string): boolean {
  const area = document.createElement('textarea')
  area.value = text
  area.style.position = 'fixed'
  area.style.opacity = '0'
  document.body.append(area)
  area.select()
  const copied = document.execCommand('copy')
  area.remove()
  return copied
}
