import { get } from '@/kit/request'

/** How a shop lays out its documents of one kind on paper. */
export interface PrintTemplate {
  print_template_id: number
  name: string
}

export const getTemplateList = get('/printTemplate/getTemplateList')<{ type: 'putoutsummary' }, PrintTemplate[]>()
