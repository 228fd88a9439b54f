import type { ExportTask } from '@/features/session/base.api'
import { Refusal, type Call } from '../handlers'
import { nextId } from '../world'
import { storeFile } from './files'

/** How long an export takes, in milliseconds. */
const DURATION = 2500

export interface StoredTask extends ExportTask {
  /** staff member who started the export; nobody else can get its file */
  manage_id: number
  /** when the file is ready */
  due: number
}

/** Starts the export of a table as a CSV file. */
export function startExport({ world, shop, staff }: Call, name: string, rows: unknown[][]): ExportTask {
  // Spreadsheets would take a text that starts with one of these characters for a formula.
  const plainText = (text: string) => (/^[=+\-@\t\r]/.test(text) && Number.isNaN(Number(text)) ? `'${text}` : text)
  const cell = (value: unknown) => `"${plainText(String(value ?? '')).replaceAll('"', '""')}"`
  const table = `\uFEFF${rows.map((row) => row.map(cell).join()).join('\r\n')}`
  const task_id = nextId(world)
  const file_url = storeFile(world, 'csv', 'text/csv; charset=utf-8', Buffer.from(table))
  const task: StoredTask = {
    task_id,
    manage_id: staff.manage_id,
    status: 1,
    file_url,
    file_name: `${name}.csv`,
    due: Date.now() + DURATION,
  }
  shop.tasks.push(task)
  return sent(task)
}

export function taskInfo({ task_id }: { task_id: number }, { shop, staff }: Call): ExportTask {
  const task = shop.tasks.find((row) => row.task_id === task_id && row.manage_id === staff.manage_id)
  if (!task) throw new Refusal('导出任务不存在')
  if (task.status < 3 && Date.now() >= task.due) task.status = 3
  return sent(task)
}

const sent = ({ task_id, status, file_name, file_url }: StoredTask): ExportTask => ({
  task_id,
  status,
  file_name,
  file_url: status === 3 ? file_url : '',
})
