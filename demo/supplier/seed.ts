import { hashPassword } from '../customer/password'
import type { World } from '../world'

/** Adds the suppliers' addresses and bank accounts. Those who ship to customers also get a login. */
export function seedSuppliers(world: World): void {
  const password = hashPassword('demo1234')
  for (const shop of world.shops) {
    for (const [at, row] of shop.suppliers.entries()) {
      Object.assign(row, {
        supplier_sn: `GYS${String(at + 1).padStart(3, '0')}`,
        phone: `0731-8455${1200 + at * 31}`,
        address: `湖南省长沙市雨花区高桥大市场${at + 2}区${at * 7 + 3}号`,
        account_name: row.supplier_name,
        bank_name: at % 2 ? '中国农业银行长沙高桥支行' : '中国建设银行长沙雨花支行',
        bank_account: `6217${String(1_002_340_056_700 + at * 7919)}`,
        invoice_title: row.supplier_name,
        taxpayer_number: `91430111MA4L${1000 + at * 37}X${at}`,
        ...(row.joint_status === 1 && { user_name: `supplier${at + 1}`, password, warehouse_id: shop.warehouses[0].warehouse_id }),
      })
    }
  }
}
