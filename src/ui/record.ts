import { reactive, ref, shallowRef, toRaw, watch, type Ref } from 'vue'
import { confirm, questions } from '@/kit/dialog'
import { navigateBack, refreshPages, usePage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'
import { sendMarked, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import { changeStored, laidOver, typedIn } from './change'
import { keptCopy } from './keptCopy'
import { confirmLeaving, leaveField, offerSave } from './leaving'
import { complain, type Fault } from './reveal'
import { useUploads } from './uploads'

interface RecordOptions<T> {
  /** A record that the server doesn't have yet. */
  isNew?: boolean
  /** Gives the record as the form edits it; for a new one, what it begins with. */
  load: () => T | Promise<T>
  /** Names what is missing or wrong. */
  check?: (value: T) => Fault | undefined | false
  /** Asked before a record is saved that then can't be changed back. */
  question?: string | ((value: T) => string | undefined | Promise<string | undefined>)
  /** What saving does at once, like "发货": whoever leaves isn't offered it. */
  does?: string
  save: (value: T) => Promise<Reply>
  /** What follows a save, in the place of the way back. */
  done?: (reply: Reply, value: T) => unknown
}

/**
 * The record of a form page: `const form = useRecord('warehouse', { isNew: !id, load, check, save })`.
 * It loads, edits a copy (`form.value`), saves whole and once, tells the pages that show such records, and goes back.
 * Leaving asks while something is unsaved; what was typed survives the end of the app.
 */
export function useRecord<T extends object>(kind: RecordKind, options: RecordOptions<T>) {
  const page = usePage()
  const value = ref() as Ref<T | undefined>
  const failed = shallowRef(false)
  const copy = keptCopy<T>(page)
  const isUploading = useUploads(() => typedIn(value.value!, JSON.parse(stored) as T))
  /** The record as the server has it, as text. */
  let stored = ''
  let isSaving = false
  let isSaved = false
  /** What the form began with was no record of the server's: where that differs, no colleague has changed it. */
  let isOwn = false

  /** What was chosen for the record before it came. */
  let early: Partial<T> = {}

  const isChanged = () => !isSaved && value.value !== undefined && JSON.stringify(toRaw(value.value)) !== stored

  async function load(): Promise<void> {
    failed.value = false
    try {
      const record = await copy.over(await options.load(), options.isNew)
      isOwn = Boolean(options.isNew)
      stored = JSON.stringify(record.opened)
      value.value = Object.assign(record.value, early)
      early = {}
    } catch (error) {
      failed.value = true
      throw error
    }
  }
  void load()
  const keep = () => (isChanged() || copy.isSent ? copy.keep(stored, toRaw(value.value!), options.isNew) : copy.drop())
  watch(value, keep, { deep: true })

  /** Writes what another page has chosen: after a reload of the app the answer may come before the record. */
  const fill = (fields: Partial<T>) => void Object.assign(value.value ?? early, fields)

  async function save(): Promise<void> {
    if (!value.value || isSaving || isSaved) return
    isSaving = true
    try {
      leaveField()
      if (isUploading()) return
      const problem = options.check?.(value.value)
      if (problem) return await complain(problem)
      const question =
        typeof options.question === 'function'
          ? await waitFor(Promise.resolve(options.question(value.value)), '保存中...')
          : options.question
      // Who has left meanwhile isn't asked on another page.
      if (question && !(page.isTop && (await confirm(question)))) return
      if (
        copy.isSent &&
        !(await confirm({ message: '上次保存没有收到结果，记录可能已经生成，建议先返回列表核对。仍要保存吗？', confirmText: '再次保存' }))
      )
        return
      let now = value.value
      const reply = options.isNew
        ? await waitFor(sendNew(), '保存中...')
        : await changeStored(value.value, JSON.parse(stored) as T, {
            load: async () => (now = await options.load()),
            save(merged) {
              layBeneath(now, merged)
              return options.save(value.value!)
            },
          })
      if (reply) await finish(reply)
    } finally {
      isSaving = false
    }
  }

  function layBeneath(now: T, merged: T): void {
    stored = JSON.stringify(now)
    value.value = merged
  }

  /** Loads the record again beneath what was typed, as after a change that the form's page has sent by itself. */
  async function refresh(): Promise<void> {
    if (!value.value) return load()
    const now = await options.load()
    if (isSaved) return
    const record = laidOver(now, value.value, JSON.parse(stored) as T)
    layBeneath(isOwn ? now : record.opened, record.value)
    isOwn = false
  }

  function sendNew(): Promise<Reply> {
    const keepNow = () => {
      keep()
      copy.write()
    }
    return sendMarked(copy, keepNow, () => options.save(value.value!))
  }

  async function finish(reply: Reply): Promise<void> {
    const record = value.value!
    isSaved = true
    copy.drop()
    toast(reply.msg)
    // The way back first: this page has nothing to look up any more.
    if (page.isTop) await (options.done ? options.done(reply, record) : navigateBack())
    void refreshPages(kind)
  }

  page.onBack(() => {
    leaveField()
    if (questions.value.length) return false
    if (isSaving) return confirm({ message: '正在保存，确定离开吗？', confirmText: '离开', cancelText: '继续等待' })
    if (copy.isSent) return confirmLeaving('上次保存没有收到结果，记录可能已经生成')
    if (!isChanged()) return
    if (options.does) return confirmLeaving(`还没有${options.does}`)
    return offerSave(save)
  })
  page.onUnload(copy.end)

  return reactive({ value, failed, load, refresh, fill, save })
}
