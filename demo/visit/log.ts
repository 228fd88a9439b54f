import type { LogEntry, LogKind, LogQuery, NewEntry } from '@/features/visit/log'
import * as contactApi from '@/features/visit/contact.api'
import * as customerVisitApi from '@/features/visit/customerVisit.api'
import type { Paging } from '@/kit/request'
import { findCustomer } from '../customer/records'
import { staffName } from '../names'
import { by, filterRows, search, since, until } from '../filters'
import { Answer, barePage, createRoutes, done, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { FOLLOW_UPS, SALES } from '../session/rights'
import { nextId, type Shop } from '../world'
import { findVisit, visitOf } from './records'

/** An entry of the older log, which has neither plans nor sign-ins. */
export type StoredEntry = LogEntry & { kind: LogKind; wholesaler_id: number; manage_id: number }

const find = (shop: Shop, id: unknown) => shop.contactLog.find((row) => row.visit_id === Number(id))

function list(kind: LogKind, query: LogQuery & Paging, { shop }: Call): Answer<LogEntry[]> {
  const rows = filterRows(
    shop.contactLog.filter((row) => row.kind === kind),
    query,
    {
      search: search('wholesaler_name'),
      manage_id: by('manage_id'),
      start: since('created'),
      end: until('created'),
      start_time: () => true,
      end_time: () => true,
      time: () => true,
    },
  )
  return barePage(
    rows.sort((a, b) => b.created.localeCompare(a.created)),
    query,
  )
}

function add(
  kind: LogKind,
  { wholesaler_id, manage_id, context, images }: NewEntry,
  more: Partial<LogEntry>,
  { shop, world, now }: Call,
): Answer<null> {
  const customer = findCustomer(shop, wholesaler_id)
  const text = String(context ?? '')
  if (text.length > 1000) throw new Refusal('内容不能超过1000字')
  if (!Array.isArray(images) || images.length > 6) throw new Refusal('图片不能超过6张')
  if (!staffName(shop, manage_id)) throw new Refusal('请选择跟进人')
  shop.contactLog.push({
    visit_id: nextId(world),
    kind,
    wholesaler_id: customer.wholesaler_id,
    wholesaler_name: customer.name,
    manage_id: Number(manage_id),
    manage_name: staffName(shop, manage_id),
    created: now,
    context: text,
    images,
    reply_list: [],
    type: '',
    contact_name: '',
    coordinates_address: '',
    latitude: '',
    longitude: '',
    ...more,
  })
  return done('新增成功')
}

function reply({ visit_id, reply_content }: { visit_id: number; reply_content: string }, { shop, staff, now }: Call): Answer<null> {
  const entry = find(shop, visit_id)
  if (!entry) throw new Refusal('记录不存在或已删除')
  if (!String(reply_content ?? '').trim()) throw new Refusal('请填写回复内容')
  entry.reply_list.push({ manage_name: staff.true_name, created: now, reply_content: String(reply_content) })
  return done('回复成功')
}

/** Both logs use the next two handlers, so an id may belong to either of them. */
const info = ({ visit_id }: { visit_id: number }, { shop }: Call) =>
  (find(shop, visit_id) ?? visitOf(shop, findVisit(shop, visit_id))) as any

function remove({ visit_id }: { visit_id: number | number[] }, { shop }: Call): Answer<null> {
  const leaving = [visit_id].flat().map((id) => find(shop, id) ?? findVisit(shop, id))
  shop.contactLog = shop.contactLog.filter((row) => !leaving.includes(row))
  shop.followUps = shop.followUps.filter((row) => !leaving.includes(row))
  return done('删除成功')
}

export const eitherLog = { ...withRight(SALES, { visitInfo: info }), ...withRight(FOLLOW_UPS, { visitDelete: remove }) }

const visits: Handlers<Omit<typeof customerVisitApi, keyof typeof eitherLog>> = {
  visitIndex: (query, call) => list('visit', query, call),
  visitAdd({ coordinates, coordinates_address, ...entry }, call) {
    const place = Array.isArray(coordinates) ? {} : { latitude: Number(coordinates.latitude), longitude: Number(coordinates.longitude) }
    return add('visit', entry, { ...place, coordinates_address: String(coordinates_address ?? '') }, call)
  },
  visitAddReply: reply,
}

const talks: Handlers<typeof contactApi> = {
  contactIndex: (query, call) => list('communication', query, call),
  contactInfo: info,
  contactAdd: ({ create_time, contact_name, type, ...entry }, call) =>
    add('communication', entry, { created: create_time, contact_name, type }, call),
  contactAddReply: reply,
  contactDelete: remove,
}

export const logRoutes: ServerRoute[] = [
  ...createRoutes(customerVisitApi, { ...eitherLog, ...withRight(FOLLOW_UPS, visits) }),
  ...createRoutes(contactApi, withRight(FOLLOW_UPS, talks)),
]
