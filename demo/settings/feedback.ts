import * as feedbackApi from '@/features/settings/feedback.api'
import type { Feedback } from '@/features/settings/feedback.api'
import { createRoutes, done, needRow, page, Refusal, type ServerRoute } from '../handlers'
import { nextId, type World } from '../world'

export const feedbackRoutes: ServerRoute[] = createRoutes(feedbackApi, {
  feedbackList(query, { shop }) {
    const { list, count } = page(shop.feedback, query)
    return { data: list, count }
  },
  addFeedbackList({ title, content, images }, { world, shop, now }) {
    if (!title.trim() || !content.trim()) throw new Refusal('请填写反馈标题和内容')
    if (title.length > 200 || content.length > 1500 || images.length > 6) throw new Refusal('反馈内容过长')
    shop.feedback.unshift({ opinion_id: nextId(world), title, content, images, reply_content: '', created: now, updated: '' })
    return done('提交成功')
  },
  infoFeedback: ({ opinion_id }, { shop }) => needRow(shop.feedback, 'opinion_id', opinion_id, '反馈不存在或已删除'),
})

export function exampleFeedback(world: World): Feedback[] {
  const entry = (title: string, content: string, more: Partial<Feedback>): Feedback => ({
    opinion_id: nextId(world),
    title,
    content,
    images: null,
    reply_content: '',
    created: '',
    updated: '',
    ...more,
  })
  return [
    entry('希望标签能一次打印多份', '分拣完成后同一客户的标签经常要打两份，贴在外箱和内袋上，目前只能点两次。', {
      created: '2026-12-18 16:20:41',
      images: ['/v3/pictures/text/ff7d00/外箱.svg', '/v3/pictures/text/00a870/内袋.svg'],
    }),
    entry('对账单能否按门店分开', '连锁客户的几家门店希望分开对账。', {
      created: '2026-11-03 09:12:08',
      updated: '2026-11-04 10:30:00',
      reply_content: '您好，客户对账单已支持按子账号筛选，请在右上角的筛选中选择门店。',
    }),
  ]
}
