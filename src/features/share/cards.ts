import type { Range } from '@/common/periods'
import { wholesalerBillShare } from '@/features/finance/finance.api'
import { itemShare } from '@/features/goods/goods.api'
import type { OrderShare } from '@/features/order/order.api'
import { useUserStore } from '@/features/session/user.store'
import { config } from '@/kit/config'
import { openOverlay } from '@/kit/device/overlay'
import type { ShareCard } from '@/kit/device/share'
import { thumbnailUrl } from '@/kit/picture'
import { waitFor } from '@/kit/toast'

/** 0 = a link card, 1 = a card of the shop's mini program */
export type ShareTab = 0 | 1

export interface Share {
  title: string
  /** The only kind of card offered; without it the user can choose between both. */
  tab?: ShareTab
  card: (tab: ShareTab) => ShareCard | Promise<ShareCard>
}

/** Opens the popup for sharing a card: `openShare(goodsShare(item_id))`. */
export async function openShare(options: Share): Promise<void> {
  const { default: dialog } = await waitFor(import('./ShareModal.vue'))
  openOverlay(dialog, { options })
}

export const goodsShare = (item_id: number): Share => ({
  title: '商品分享',
  async card(tab) {
    const { data } = await itemShare({ item_id, system_type: tab ? '2' : '1' })
    const href = shopPage(`packageSub/pages/goodsInfo/index?item_id=${item_id}&shop_id=${shopId()}`)
    return tab ? miniProgramCard(data, href) : { title: data.title, summary: data.desc, imageUrl: picture(data.img_log, 100, 100), href }
  },
})

/** A customer's statement: what they have bought and paid between two days. */
export const statementShare = (wholesaler_id: number, [start, end]: Range): Share => ({
  title: '对账单分享',
  async card(tab) {
    const { data } = await wholesalerBillShare({ wholesaler_id, system_type: tab ? '2' : '1', start, end })
    const { title, desc, shop_logo, image, url } = data
    return tab
      ? miniProgramCard({ ...data, title: desc, img_log: image }, shopPage(data.mini_wechat_url))
      : { title, summary: desc, imageUrl: picture(shop_logo, 100, 100), href: new URL(url, location.href).href }
  },
})

/** `shared` is the server's data for sharing the document as this kind of card. */
const documentShare =
  (title: string, invitation: string) =>
  (shared: OrderShare, tab: ShareTab): Share => ({
    title,
    tab,
    card: () =>
      tab
        ? { ...miniProgramCard(shared, shopPage(shared.mini_wechat_url)), summary: shared.desc || invitation }
        : {
            title: shared.title,
            summary: shared.desc,
            imageUrl: picture(shared.img_log || shared.image, 100, 100),
            href: new URL(shared.url, location.href).href,
          },
  })
export const orderShareOf = documentShare('订单分享', '买了一些好东西, 分享给你看看！')
export const returnShareOf = documentShare('退货单分享', '分享给你一笔退单, 请你查看')

const miniProgramCard = (
  shared: Pick<OrderShare, 'title' | 'img_log' | 'image' | 'mini_wechat_id' | 'mini_wechat_url'>,
  href: string,
): ShareCard => ({
  title: shared.title,
  imageUrl: picture(shared.img_log || shared.image, 500, 400),
  href,
  miniProgram: { id: shared.mini_wechat_id, path: shared.mini_wechat_url },
})

const shopId = () => useUserStore().shop?.shop_id

/** Returns the URL of a page in the web shop where customers order. */
const shopPage = (path: string) =>
  new URL(`${config.baseUrl.replace('manageApp', 'web')}/?shop_id=${shopId()}#/${path}`, location.href).href

const picture = (path: string, width: number, height: number) => path && new URL(thumbnailUrl(path, width, height), location.href).href
