import type { ShopInfo } from '@/features/session/session'
import { nextId, type StoredRole, type Shop, type Staff, type World } from '../world'
import { allTags, CARDS, GROUPS, TODOS } from '../session/rights'

const PASSWORD = 'demo1234'

export function seedStaff(world: World): void {
  const [owner, manager, sales, storeman, visitor] = ['超级管理员', '店长', '业务员', '库管', '访客'].map((name, index) => ({
    role_id: index + 1,
    name,
  }))
  const roles: StoredRole[] = [
    { ...owner, home_data: [...GROUPS, ...CARDS], todo: TODOS, purview: allTags() },
    { ...manager, home_data: [...GROUPS, ...CARDS], todo: TODOS, purview: allTags() },
    {
      ...sales,
      home_data: ['order_related', 'customer_related', 'goods_related', 'business_data'],
      todo: ['order_item', 'customer_item'],
      purview: [
        'add_order',
        'order_list',
        'create_wholesaler',
        'wholesaler_list',
        'item_list',
        'item_show',
        'return_order',
        'add_return_order',
        'follow_up_record',
        'follow_up_record_add',
        'follow_up_duty',
        'follow_up_add',
        'follow_up_daily',
        'visiting_track',
        'client_distribution',
      ],
    },
    {
      ...storeman,
      home_data: ['stock_related', 'fresh_set'],
      todo: ['stock_item'],
      purview: allTags().filter((tag) => /stock|put|inventory|fresh|replenish/.test(tag)),
    },
    { ...visitor, home_data: [], todo: [], purview: [] },
  ]
  const departments = [
    { department_id: 1, name: '销售部', parent_id: 0 },
    { department_id: 2, name: '销售一组', parent_id: 1 },
    { department_id: 3, name: '销售二组', parent_id: 1 },
    { department_id: 4, name: '仓储部', parent_id: 0 },
    { department_id: 5, name: '财务部', parent_id: 0 },
  ]
  // All other tables are added by the seeds of their own areas.
  const shop = (shop_id: number, shop_name: string, on: boolean, staff: Staff[]) =>
    ({
      info: {
        ...switches(on),
        shop_id,
        shop_name,
        shop_logo: `/v3/pictures/text/0052ff/${shop_name.slice(0, 1)}.svg`,
        admin_mobile: staff[0].mobile,
      },
      staff,
      roles: structuredClone(roles),
      departments: structuredClone(departments),
    }) as Shop
  const member = (username: string, true_name: string, mobile: string, role_id: number, more: Partial<Staff> = {}): Staff => ({
    manage_id: nextId(world),
    type: 2,
    username,
    password: PASSWORD,
    true_name,
    mobile,
    is_bind_mobile: 1,
    is_salesman: role_id === 3 ? 1 : -1,
    is_admin: role_id === 1 ? 1 : -1,
    is_manager: role_id === 2 ? 1 : -1,
    role_id,
    department_id: role_id === 3 ? 2 : role_id === 4 ? 4 : 1,
    status: 1,
    ...more,
  })

  const salesmen = ['李敏', '陈晓东', '周婷', '吴建国', '郑丽华', '孙浩', '何志强', '林小燕']
  world.shops.push(
    shop(1, '丰禾食品批发', true, [
      member('demo', '王强', '13800000001', 1, {
        type: 1,
        email: 'wangqiang@fenghe.example',
        qq: '80001234',
        weixin_num: 'fenghe-wangqiang',
      }),
      member('clerk', '赵一鸣', '13800000002', 3),
      member('norole', '钱多多', '13800000003', 0, { is_bind_mobile: -1 }),
      member('multi', '冯远', '13800000004', 2),
      member('store', '许大江', '13800000005', 4),
      ...salesmen.map((name, index) =>
        member(`sales${index + 1}`, name, `138000001${10 + index}`, 3, { department_id: index % 2 ? 3 : 2 }),
      ),
      member('former', '韩冰', '13800000120', 3, { status: -1 }),
    ]),
    shop(2, '远记粮油', false, [member('yuanji', '冯远', '13800000004', 1, { type: 1 }), member('yuan1', '白露', '13800000202', 3)]),
  )
}

/** One shop has every switch on, the other has all of them off. */
function switches(on: boolean): Omit<ShopInfo, 'shop_id' | 'shop_name' | 'shop_logo' | 'admin_mobile'> {
  const flag = on ? 1 : -1
  return {
    is_stock_batch_status: flag,
    purchase_price_type: on ? 2 : 1,
    exceed_inventory_stockout: flag,
    is_discount: flag,
    is_invoice: flag,
    security_export: flag,
    field_open_status: flag,
    item_num_accuracy: on ? 2 : 0,
    order_split_status: flag,
    order_split_type: on ? ['5'] : [],
    order_merge_status: flag,
    custom_split_name: on ? '车次' : '',
    order_edit_price: flag,
    order_receipt_sign: flag,
    ship_show_price: flag,
    is_stock_status: flag,
    weight_unit: 'kg',
    sms_number: 286,
  }
}
