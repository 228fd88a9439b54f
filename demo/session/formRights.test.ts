import { readdirSync, readFileSync } from 'node:fs'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { returnDocuments } from '@/features/chargeback/returns'
import type { StoredKind } from '@/features/document/kind'
import { purchases } from '@/features/purchase/purchase'
import { purchaseReturns } from '@/features/purchase/purchaseReturn'
import { formRights } from '@/features/session/formRights'
import type { Rights } from '@/features/session/rights'
import { counts } from '@/features/stock/count/count'
import { replenishments } from '@/features/stock/replenishment'
import { putin } from '@/features/stock/stockIn'
import { putout } from '@/features/stock/stockOut'
import { transfers } from '@/features/stock/transfer'
import { groups } from '@/features/workbench/catalogue'
import { config } from '@/kit/config'
import type { Endpoint } from '@/kit/request'
import type { Route } from '@/kit/routes'
import { routes } from '../routes'
import { seed } from '../seed'
import { supplier } from '../server'

const world = seed()
const app = supplier(() => world)

/** By path, the rights of which the server requires one. A role without any rights records them while every route is called once. */
const asked: Record<string, string[]> = {}
let path = ''
const [{ roles, staff }] = world.shops
const [visitor, member] = [roles.find((row) => row.name === '访客')!, staff.find((row) => row.username === 'norole')!]
visitor.purview = Object.assign([], { includes: (right: string) => void asked[path].push(right) })
member.role_id = visitor.role_id
vi.spyOn(console, 'error').mockReturnValue()
vi.stubGlobal('navigator', { onLine: true })
for (const route of routes) {
  asked[(path = route.path)] = []
  world.sessions.norole = member.manage_id
  const body = route.method === 'POST' ? '{}' : undefined
  const reply = await app.request(`/v3/manageApp${path}`, { method: route.method, body, headers: { authorization: 'norole' } })
  if ((await reply.json()).msg !== '没有权限') asked[path] = []
}

const listed = (rights: Rights = []) => [...new Set([rights].flat())].sort()
const apis = import.meta.glob<Record<string, Endpoint<any, any>>>('/src/features/**/*.api.ts', { eager: true })
const endpointsIn = (text: string) =>
  [...text.matchAll(/import \{([^}]*)\} from '@(\/features\/\S+\.api)'/g)]
    .flatMap(([, names, file]) => names.split(',').map((name) => apis[`/src${file}.ts`][name.trim()]))
    .filter((endpoint) => endpoint?.path)

/** Exceptions: pages with a component that checks the right itself, and pages that only seem to save something. */
const OTHERS: Route[] = ['pages/order/order-delivery/index', 'pages/order/order-logistics-detail/index']

test('a form opens for exactly those users whose changes the server accepts', () => {
  const menu = groups.flatMap(({ list }) => list)
  const forgotten = readdirSync('src/pages', { recursive: true, encoding: 'utf8' }).filter((file) => {
    if (!file.endsWith('.vue')) return false
    const route = `pages/${file.slice(0, -4)}` as Route
    const text = readFileSync(`src/pages/${file}`, 'utf8')
    const [reads, saves] = ['GET', 'POST'].map((method) =>
      endpointsIn(text).flatMap((endpoint) => (endpoint.method === method && asked[endpoint.path].length ? [asked[endpoint.path]] : [])),
    )
    if (!saves.length || OTHERS.includes(route)) return false
    const savers = listed(saves.flat())
    const asksItself = /mayDo\(|requireRight\(|\bstored[A-Z]/.test(text)
    const form = formRights[route]
    if (form) {
      const opens = listed(
        typeof form === 'function' ? [{}, new Proxy({}, { get: () => 'edit' })].flatMap((query) => listed(form(query))) : form,
      )
      expect(asksItself ? savers : opens, route).toEqual(asksItself ? expect.arrayContaining(opens) : savers)
    }
    const isSeenBySavers = [...reads, ...menu.filter(({ url }) => url === route).map((entry) => [entry.purview_tag])].some((rights) =>
      rights.every((right) => savers.includes(right)),
    )
    return !form && !asksItself && !isSeenBySavers
  })
  expect(
    forgotten,
    'Who reads these pages may not be allowed to save what they take. Name their rights in features/session/formRights.ts',
  ).toEqual([])
})

/** Returns the rights of which the server requires one for the request that `send` makes. */
async function rightsOf(send: () => unknown): Promise<string[]> {
  const sent = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ code: 0, data: { purchase: {} } }))
  await send()
  const address = String(sent.mock.lastCall![0])
  sent.mockRestore()
  return listed(asked[address.replace(config.baseUrl, '')])
}

const kinds = Object.values(import.meta.glob('/src/features/**/stored.ts', { eager: true }))
  .flatMap((module) => Object.values(module as object))
  .filter((value): value is StoredKind<any, string> => value?.stored)

test.each(kinds.map((kind) => [kind.name, kind.stored] as const))(
  'each action on a stored %s requires the same right in the app as on the server',
  async (_, stored) => {
    for (const action of stored.actions) {
      if ('send' in action && !action.inList)
        expect(listed(action.right ?? stored.right), action.name).toEqual(await rightsOf(() => action.send({}, {})))
    }
  },
)

test.each(
  [purchases, purchaseReturns, returnDocuments, putin, putout, transfers, counts, replenishments].map(
    ({ kind }) => [kind.name, kind.entry] as const,
  ),
)('creating a new %s requires the same right in the app as on the server', async (_, { right, blank, send }) => {
  setActivePinia(createPinia())
  expect(listed(right)).toEqual(await rightsOf(() => send!({ ...blank(), customer: {} } as never, [], [])))
})
