import { toOptions } from '@/ui/options'
import { brandList, categoryList, itemLabelList } from './goods.api'

/** Load the options of the choosers for category, brand and label. Called whenever a chooser opens. */
export const categories = async () => toOptions((await categoryList()).data, 'category_id')
export const brands = async () => toOptions((await brandList()).data.list, 'brand_id')
export const goodsLabels = async () => toOptions((await itemLabelList()).data, 'item_label_id')
