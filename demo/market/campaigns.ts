import { money } from '@/common/money'
import * as marketApi from '@/features/market/market.api'
import type { Attract, AttractItem, NewAttract } from '@/features/market/market.api'
import { goodsOf, skuName } from '../goods/records'
import { barePage, createRoutes, done, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import { localTime, nextId, type Shop, type World } from '../world'

export interface MarketTables {
  campaigns: Campaign[]
  attract_is_show: 1 | -1
}

/**
 * A version of a campaign's rules, valid from `since` to `until`. Editing a campaign ends the current
 * version and adds a new one, so that earlier orders keep the commission of their time.
 */
export interface Campaign extends Attract {
  since: string
  until?: string
  items: Pick<AttractItem, 'attract_item_id' | 'item_id' | 'item_sku_id' | 'worker' | 'wholesaler'>[]
}

const running = ({ campaigns }: Shop) => campaigns.filter((row) => !row.until).sort((a, b) => b.created.localeCompare(a.created))

function find(shop: Shop, attract_id: unknown): Campaign {
  const found = running(shop).find((row) => row.attract_id === Number(attract_id))
  if (!found) throw new Refusal('活动不存在或已删除')
  return found
}

function checkedItems(world: World, shop: Shop, { item_type, item_info }: NewAttract): Campaign['items'] {
  if (!item_info?.length) throw new Refusal('请选择指定商品！')
  return item_info.map(({ item_id, item_sku_id, worker, wholesaler }) => {
    if (Number(item_type) === 2 && !goodsOf(shop, Number(item_sku_id))) throw new Refusal('商品不存在或已删除')
    const [own, customers] = [worker, wholesaler].map((share) => {
      const text = String(share ?? '').trim()
      if (!text || !(Number(text) >= 0 && Number(text) <= 100)) throw new Refusal('提成比例应在0到100之间')
      return Number(text).toFixed(2)
    })
    return {
      attract_item_id: nextId(world),
      ...(Number(item_type) === 2 && { item_id: Number(item_id), item_sku_id: Number(item_sku_id) }),
      worker: own,
      wholesaler: customers,
    }
  })
}

const headOf = ({ attract_id, item_type, commission_rule, created }: Campaign): Attract => ({
  attract_id,
  item_type,
  commission_rule,
  created,
})

function shownItem(shop: Shop, item: Campaign['items'][number]): AttractItem {
  const goods = item.item_sku_id ? goodsOf(shop, item.item_sku_id) : undefined
  const sku = goods?.sku.find((row) => row.item_sku_id === item.item_sku_id)
  return {
    ...item,
    images: goods?.images.join(',') ?? '',
    title: goods?.title ?? '',
    sku_sn: sku?.sku_sn ?? '',
    name: sku ? skuName(sku) : '',
    unit_name: goods?.unit_name ?? '',
    purchase_price: money(goods?.purchase_price),
  }
}

const { getAttractConfig, ...handlers }: Handlers<typeof marketApi> = {
  attractList(query, { shop }) {
    return barePage(running(shop), query, (row) => ({
      ...headOf(row),
      item_count: row.items.length,
      worker: row.items[0].worker,
      wholesaler: row.items[0].wholesaler,
    }))
  },
  addAttract(form, { world, shop, now }) {
    const { item_type, commission_rule } = form
    shop.campaigns.push({
      attract_id: nextId(world),
      item_type,
      commission_rule,
      created: now,
      since: now,
      items: checkedItems(world, shop, form),
    })
    return done('新增成功')
  },
  editAttract(form, { world, shop, now }) {
    const found = find(shop, form.attract_id)
    const items = checkedItems(world, shop, form)
    found.until = now
    shop.campaigns.push({ ...headOf(found), item_type: form.item_type, commission_rule: form.commission_rule, since: now, items })
    return done('修改成功')
  },
  deleteAttract({ attract_id }, { shop, now }) {
    find(shop, attract_id).until = now
    return done('删除成功')
  },
  getAttractInfo({ attract_id }, { shop }) {
    const found = find(shop, attract_id)
    return { attract: headOf(found), attract_item: found.items.map((item) => shownItem(shop, item)) }
  },
  getAttractConfig: (_, { shop }) => ({ attract_is_show: shop.attract_is_show }),
  setAttractConfig({ attract_is_show }, { shop }) {
    if (Math.abs(Number(attract_is_show)) !== 1) throw new Refusal('参数不正确')
    shop.attract_is_show = attract_is_show
    return done('设置成功')
  },
}
export const marketRoutes: ServerRoute[] = createRoutes(marketApi, { ...withRight('market_attract', handlers), getAttractConfig })

/** Returns the commission rules that apply to staff now: the one for all goods, and those for chosen goods. */
export function rulesOf(shop: Shop) {
  const all = running(shop).find((row) => row.item_type === 1)
  const chosen = new Map(
    running(shop)
      .filter((row) => row.item_type === 2)
      .reverse()
      .flatMap((row) =>
        row.items.map((item) => [item.item_sku_id, { ...shownItem(shop, item), commission_rule: row.commission_rule }] as const),
      ),
  )
  return {
    all: all && { item_type: all.item_type, commission_rule: all.commission_rule, worker: all.items[0].worker },
    chosen: [...chosen.values()],
  }
}

/** Seeds campaigns. Some start before the seeded orders, so that these orders earn a commission. */
export function seedCampaigns(world: World): void {
  for (const shop of world.shops) {
    const ago = (days: number) => localTime(new Date(Date.now() - days * 86_400_000))
    const start = (
      days: number,
      commission_rule: 1 | 2,
      items: [place: number | undefined, worker: string, wholesaler: string][],
    ): Campaign => ({
      attract_id: nextId(world),
      item_type: items[0][0] === undefined ? 1 : 2,
      commission_rule,
      created: ago(days),
      since: ago(days),
      items: items.map(([place, worker, wholesaler]) => {
        const goods = place === undefined ? undefined : shop.goods[place]
        return {
          attract_item_id: nextId(world),
          ...(goods && { item_id: goods.item_id, item_sku_id: goods.sku[0].item_sku_id }),
          worker,
          wholesaler,
        }
      }),
    })
    shop.attract_is_show = shop.info.shop_id === 1 ? 1 : -1
    shop.campaigns =
      shop.info.shop_id === 1
        ? [
            start(150, 1, [[undefined, '2.00', '1.00']]),
            start(100, 1, [
              [0, '5.00', '2.50'],
              [3, '4.50', '2.00'],
              [8, '6.00', '3.00'],
            ]),
            start(12, 2, [
              [12, '12.50', '5.00'],
              [17, '10.00', '5.00'],
            ]),
          ]
        : []
  }
}
