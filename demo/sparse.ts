/** What of a record is sent: all of it, or these fields. `*` stands for each entry of a list or of a record by ids. */
type Needs = true | { [field: string]: Needs }

/** Fields by their names, and others that hold records. */
const fields = (names: string, more: Record<string, Needs> = {}): Needs => ({
  ...Object.fromEntries(names.split(' ').map((name) => [name, true as const])),
  ...more,
})
/** One in ten of these records is damaged. */
const each = (needs: Needs): Needs => ({ '*': needs })

const customer = fields('id type email phone')
const order = fields('id mode payment_media')
const branch = fields('id name online enabled setup', {
  configs: {
    modes: { '*': fields('enabled hours') },
    pos: { invoice: { options: { cod: true } } },
    // The page and the server have to come to the same amounts.
    zones: true,
  },
})
const product = fields('id divisionid defaultname price enabled isMeal')
const address = fields('id street city', { branch: fields('uid zone') })

/** What no page can do without, by the message that brings it. Each message that isn't here comes whole. */
const needed: Record<string, Needs> = {
  'sessions/init': fields('sessionid signedIn', { user: customer }),
  'signin/signin': fields('result', { user: customer }),
  'signup/registerGuest': fields('result', { user: customer }),
  'account/getUser': customer,
  'account/getAddresses': each(address),
  'account/getCards': each(fields('id last4')),
  'account/getLoyaltyCards': {},
  'account/getUserStats': {},
  'account/setPOSAccount': {},
  'products/getFavoriteProducts': {},
  'system/getLastOrderedProducts': {},
  'system/getSiteInfos': fields('name'),
  'system/getSiteOptions': fields('env'),
  'system/getBranchs': each(branch),
  'categories/get': { items: each(fields('id parent enabled defaultname')) },
  'products/get': fields('result divisionid start count totalAvailable', { items: each(product), vars: true }),
  'products/getProduct': fields('id errormsg', { item: product }),
  'products/file': product,
  'products/getPriceAndStatusOverride': fields('id branch'),
  'checkout/submitOrder': fields('result code products', { order }),
  'checkout/checkLastOrder': each(order),
  'checkout/orderStatusUpdate': fields('id newStatus', { answer: fields('invoice') }),
  'account/listOrders': fields('start limit', { orders: each(order) }),
  'account/orders/getById': order,
  'account/orders/getLatest': order,
}

/** Numbers as texts, and texts that are numbers as such. */
function exchanged(value: string | number): string | number {
  if (typeof value === 'number') return String(value)
  return value !== '' && String(Number(value)) === value ? Number(value) : value
}

/** What may stand in place of a record. */
const damages: ((record: object) => unknown)[] = [
  () => null,
  ({ id }: { id?: unknown }) => ({ id }),
  (record) => Object.fromEntries(Object.keys(record).map((name) => [name, name === 'id' ? undefined : 7])),
  () => 'n/a',
]

function thinned(value: unknown, needs: Needs): unknown {
  if (typeof value === 'string' || typeof value === 'number') return exchanged(value)
  if (typeof value !== 'object' || value === null) return value
  const inner = (name: string): Needs | undefined => (needs === true ? true : (needs[name] ?? needs['*']))
  const isMany = needs !== true && '*' in needs && Object.keys(value).length > 3
  let place = 0
  const entry = (name: string, one: unknown): unknown => {
    const wanted = inner(name)
    place++
    if (isMany && place % 10 === 4) return damages[Math.floor(place / 10) % damages.length]!(one as object)
    return wanted === undefined ? null : thinned(one, wanted)
  }
  return Array.isArray(value)
    ? value.map((one) => entry('*', one))
    : Object.fromEntries(Object.entries(value).map(([name, one]) => [name, entry(name, one)]))
}

/**
 * The content of a message as a careless server sends it: `null` for all that isn't needed, numbers in place of texts and
 * texts in place of numbers, and one record in ten damaged.
 */
export const sparse = (message: string, datas: unknown): unknown => thinned(datas, needed[message] ?? true)
