import { computed, reactive, ref, shallowRef } from 'vue'
import { getTemplateInfo, getTemplateList, type PrintTemplate, type TemplateType } from '@/features/print/print.api'
import { personalKey } from '@/kit/persist'
import { readRecord, storage } from '@/kit/storage'
import { toast, waitFor } from '@/kit/toast'
import { useLabelRun, type LabelJob } from './labelRun'
import { fillTemplate, readTemplate, type Captions } from './labelTemplate'

/** Settings of the last print, kept for the next one. */
interface Choice {
  print_template_id?: number
  template_name?: string
  print_number?: number
}

export interface LabelsToPrint extends Omit<LabelJob, 'label'> {
  /** Returns the values on the label. Called right before it is printed. */
  values: () => Record<string, unknown>
}

/**
 * Prints labels with one of the shop's templates: `labels.print(rows, captions)`. `load` selects the template that was used
 * last (the first time, the first one), and returns whatever else the page has stored with it.
 */
export function useLabels(type: TemplateType, key: string) {
  const run = useLabelRun()
  const storageKey = personalKey(key)
  const templates = shallowRef<PrintTemplate[]>([])
  const chosen = ref<number>()

  async function load(): Promise<Choice> {
    templates.value = (await getTemplateList({ type })).data
    const last = readRecord<Choice>(storageKey)
    const lastTemplate = templates.value.find(({ print_template_id }) => print_template_id === last?.print_template_id)
    chosen.value = (last ? lastTemplate : templates.value[0])?.print_template_id
    return last ?? {}
  }

  async function print(rows: LabelsToPrint[], captions: Captions, extraSettings: Choice = {}): Promise<void> {
    const template = templates.value.find(({ print_template_id }) => print_template_id === chosen.value)
    if (!rows.length) return toast('请选择要打印的数据！')
    if (!template) return toast('请选择模板！')
    const { print_template_id, name } = template
    storage.set(storageKey, JSON.stringify({ print_template_id, template_name: name, ...extraSettings }))
    const { data } = await waitFor(getTemplateInfo({ print_template_id, type }))
    const layout = readTemplate(data.template)
    if (!layout) return toast('该模板没有可打印的内容，请更换模板')
    await run.start(rows.map(({ values, ...row }) => ({ ...row, label: () => fillTemplate(layout, captions, values()) })))
  }

  return reactive({
    run,
    chosen,
    name: computed(() => templates.value.find(({ print_template_id }) => print_template_id === chosen.value)?.name),
    options: computed(() => templates.value.map(({ print_template_id, name }) => ({ label: name, value: print_template_id }))),
    load,
    print,
  })
}
