import { UnitType } from '@/common/units'
import type { GoodsForm, SkuForm } from './form'

/** Prefixes of the fields of each unit: the base unit, assist units 1 and 2, and the auxiliary unit. */
export type UnitField = 'unit' | 'assist1_unit' | 'assist2_unit' | 'assist_unit'

/** Returns the first problem with the units, if any. Each assist unit must be larger than the unit before it. */
export function unitProblem(goods: GoodsForm): string | undefined {
  const { unit_type, unit_name, order_unit, assist1_unit_name: first, assist2_unit_name: second, assist_unit_name } = goods
  const [one, two] = [Number(goods.assist1_bsoperation), Number(goods.assist2_bsoperation)]
  const isMissing = (units?: string | number) => units === undefined || units === '' || units === 0
  if (!unit_name) return '请选择订货单位'
  if (unit_type === UnitType.auxiliary && !assist_unit_name) return '请选择辅助单位'
  if (unit_type === UnitType.auxiliary && !(Number(goods.assist_bsoperation) > 0)) return '请填写正确的辅助单位转换量!'
  if (unit_type !== UnitType.several) return
  if (!order_unit.includes(1)) return '订货单位必须选择至少一个!'
  if (first && isMissing(goods.assist1_bsoperation)) return '请填写正确的副单位1转换量!'
  if (second && isMissing(goods.assist2_bsoperation)) return '请填写正确的副单位2转换量!'
  if (first && one <= 1) return '副单位1转换量需要至少大于1'
  if (first && second && one >= two) return '副单位2转换量必须大于副单位1转换量'
}

const NO_AUXILIARY = { assist_unit_id: '', assist_unit_name: '', assist_bsoperation: '' } as const
export const NO_ASSISTS = {
  assist1_unit_id: '',
  assist1_unit_name: '',
  assist1_bsoperation: '',
  assist2_unit_id: '',
  assist2_unit_name: '',
  assist2_bsoperation: '',
} as const

/**
 * Clears the units that don't belong to the chosen `unit_type`, as they would still be priced, sold and found by their barcodes.
 * Also clears the default unit if it isn't in use any more.
 */
export function clearUnusedUnits(goods: GoodsForm): GoodsForm {
  const cleared = {
    ...goods,
    ...(goods.unit_type === UnitType.several && NO_AUXILIARY),
    ...(goods.unit_type === UnitType.auxiliary && NO_ASSISTS),
  }
  const { unit_id, assist1_unit_id, assist2_unit_id, default_order_unit } = cleared
  const isInUse = [unit_id, assist1_unit_id, assist2_unit_id].includes(default_order_unit)
  const clearBarcodes = <T extends GoodsForm | SkuForm>(row: T): T => ({
    ...row,
    ...(row.unit1_barcode && !cleared.assist1_unit_name && { unit1_barcode: '' }),
    ...(row.unit2_barcode && !cleared.assist2_unit_name && { unit2_barcode: '' }),
  })
  return {
    ...clearBarcodes(cleared),
    mulspeclist: cleared.mulspeclist.map(clearBarcodes),
    ...(!isInUse && { default_order_unit: '', default_order_unit_name: '' }),
  }
}
