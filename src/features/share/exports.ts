import type { ExportTask } from '@/features/session/base.api'
import { openOverlay } from '@/kit/device/overlay'

/** Follows an export until its file is there: `followExport((await orderInfoExcel({ order_id })).data)`. */
export async function followExport(task: ExportTask): Promise<void> {
  const { default: dialog } = await import('./MExport.vue')
  openOverlay(dialog, { task })
}
