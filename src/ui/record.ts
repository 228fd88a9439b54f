import { reactive, ref, shallowRef, toRaw, watch, type Ref } from 'vue'
import { confirm, questions } from '@/kit/dialog'
import { navigateBack, refreshPages, usePage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'
import { markAndSend, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import { applyChanges, changedFields, changeStored } from './change'
import { useFormDraft } from './formDraft'
import { confirmLeaving, leaveField, offerSave } from './leaving'
import { showFault, type Fault } from './faults'
import { useUploads } from './uploads'

interface RecordOptions<T> {
  /** A record that the server doesn't have yet. */
  isNew?: boolean
  /** Returns the record in the form's shape; for a new record, its initial values. */
  load: () => T | Promise<T>
  /** Returns what is missing or wrong, if anything. */
  check?: (value: T) => Fault | undefined | false
  /** A question to confirm before saving, if the change can't be undone. */
  question?: string | ((value: T) => string | undefined | Promise<string | undefined>)
  /** The action that saving performs, like "发货". Users who leave are then only warned, not offered to save. */
  actionName?: string
  save: (value: T) => Promise<Reply>
  /** Called after saving, instead of going back. */
  done?: (reply: Reply, value: T) => unknown
}

/**
 * The record of a form page: `const form = useRecord('warehouse', { isNew: !id, load, check, save })`.
 * It loads the record, lets the form edit a copy (`form.value`), saves the whole record once, refreshes the pages that show such
 * records, and goes back. If the user leaves with unsaved changes, it asks first. Unsaved input is kept if the app is closed.
 */
export function useRecord<T extends object>(kind: RecordKind, options: RecordOptions<T>) {
  const page = usePage()
  const value = ref() as Ref<T | undefined>
  const failed = shallowRef(false)
  const draft = useFormDraft<T>(page)
  const isUploading = useUploads(() => changedFields(value.value!, JSON.parse(stored) as T))
  /** The record as the server has it, as JSON. */
  let stored = ''
  let isSaving = false
  let isSaved = false
  /** The form started with initial values, not with a stored record: differences to the server aren't changes by another user. */
  let wasNew = false

  /** Values from picker pages that arrived before the record had loaded. */
  let pendingFields: Partial<T> = {}

  const isChanged = () => !isSaved && value.value !== undefined && JSON.stringify(toRaw(value.value)) !== stored

  async function load(): Promise<void> {
    failed.value = false
    try {
      const record = await draft.applyTo(await options.load(), options.isNew)
      wasNew = Boolean(options.isNew)
      stored = JSON.stringify(record.opened)
      value.value = Object.assign(record.value, pendingFields)
      pendingFields = {}
    } catch (error) {
      failed.value = true
      throw error
    }
  }
  void load()
  const keep = () => (isChanged() || draft.isSent ? draft.saveSoon(stored, toRaw(value.value!), options.isNew) : draft.remove())
  watch(value, keep, { deep: true })

  /** Fills in what the user chose on a picker page. After a reload of the app this may happen before the record has loaded. */
  const fill = (fields: Partial<T>) => void Object.assign(value.value ?? pendingFields, fields)

  async function save(): Promise<void> {
    if (!value.value || isSaving || isSaved) return
    isSaving = true
    try {
      leaveField()
      if (isUploading()) return
      const problem = options.check?.(value.value)
      if (problem) return await showFault(problem)
      const question =
        typeof options.question === 'function'
          ? await waitFor(Promise.resolve(options.question(value.value)), '保存中...')
          : options.question
      // If the user has left the page meanwhile, the question must not appear on another page: nothing is saved.
      if (question && !(page.isTop && (await confirm(question)))) return
      if (
        draft.isSent &&
        !(await confirm({ message: '上次保存没有收到结果，记录可能已经生成，建议先返回列表核对。仍要保存吗？', confirmText: '再次保存' }))
      )
        return
      let now = value.value
      const reply = options.isNew
        ? await waitFor(sendNew(), '保存中...')
        : await changeStored(value.value, JSON.parse(stored) as T, {
            load: async () => (now = await options.load()),
            save(merged) {
              rebase(now, merged)
              return options.save(value.value!)
            },
          })
      if (reply) await finish(reply)
    } finally {
      isSaving = false
    }
  }

  function rebase(now: T, merged: T): void {
    stored = JSON.stringify(now)
    value.value = merged
  }

  /** Loads the record again but keeps the unsaved input, for example after the page has changed the record by another request. */
  async function refresh(): Promise<void> {
    if (!value.value) return load()
    const now = await options.load()
    if (isSaved) return
    const record = applyChanges(now, value.value, JSON.parse(stored) as T)
    rebase(wasNew ? now : record.opened, record.value)
    wasNew = false
  }

  function sendNew(): Promise<Reply> {
    const keepNow = () => {
      keep()
      draft.saveNow()
    }
    return markAndSend(draft, keepNow, () => options.save(value.value!))
  }

  async function finish(reply: Reply): Promise<void> {
    const record = value.value!
    isSaved = true
    draft.remove()
    toast(reply.msg)
    // Go back first, so that this page isn't refreshed as well.
    if (page.isTop) await (options.done ? options.done(reply, record) : navigateBack())
    void refreshPages(kind)
  }

  page.onBack(() => {
    leaveField()
    if (questions.value.length) return false
    if (isSaving) return confirm({ message: '正在保存，确定离开吗？', confirmText: '离开', cancelText: '继续等待' })
    if (draft.isSent) return confirmLeaving('上次保存没有收到结果，记录可能已经生成')
    if (!isChanged()) return
    if (options.actionName) return confirmLeaving(`还没有${options.actionName}`)
    return offerSave(save)
  })
  page.onUnload(draft.close)

  return reactive({ value, failed, load, refresh, fill, save })
}
