import { toast } from '../toast'

/** What another app shows of a shared record. */
export interface ShareCard {
  title: string
  summary?: string
  /** A small picture for the card. */
  imageUrl?: string
  /** The page that the card opens. */
  href: string
  /** The card opens this page of the shop's mini program; `href` stands in where there is none. */
  miniProgram?: { id: string; path: string }
}

/** To a chat or the timeline of the chat app, or wherever the user sends it from the phone's share sheet. */
export type ShareTarget = 'chat' | 'timeline' | 'sheet'

/**
 * Passes a card on. Answers whether it went out. A browser has only its share sheet, and where it lacks that too
 * the text with the link is copied for pasting.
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

/** Puts a text on the clipboard and says so. */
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
