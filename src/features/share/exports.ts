import type { ExportTask } from '@/features/session/base.api'
import { openOverlay } from '@/kit/device/overlay'
import { topPage } from '@/kit/pages'
import type { Reply } from '@/kit/request'
import { waitFor } from '@/kit/toast'

/** Shows the progress of an export, unless the user has left the page meanwhile: `followExport(orderInfoExcel({ order_id }))`. */
export async function followExport(request: Promise<Reply<ExportTask>>): Promise<void> {
  const page = topPage.value
  const [{ data: task }, { default: dialog }] = await waitFor(Promise.all([request, import('./MExport.vue')]))
  if (page === topPage.value) openOverlay(dialog, { task })
}
