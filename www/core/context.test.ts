import { beforeEach, expect, test } from 'vitest'
import { setContext } from './context'
import { openSite } from './fixture'
import { emptyCart } from './state'
import { vimo } from './vimo'

const near = { lastgeocoderesult: 'SUCCESS', branch: { uid: 'a', zone: 'near' } }
const far = { lastgeocoderesult: 'SUCCESS', branch: { uid: 'b', zone: 'far' } }

beforeEach(() => {
  const cart = { ...emptyCart(), branch: 'a', mode: 'Delivery', zoneid: 'near', userAddress: 'home' }
  const branchs = { a: { id: 'a', configs: { zones: { near: {} } } }, b: { id: 'b' } }
  const moved = { ...near, branch: { uid: 'a', zone: 'removed' } }
  openSite({ datas: { branchs, cart, user: { addresses: { home: near, work: far, moved, unknown: {} } } } })
})

test.each<[string, Parameters<typeof setContext>[0], string | null]>([
  ['another address of the branch’s has its own', { userAddress: 'home', zoneid: 'old' }, 'near'],
  ['an address of another branch has none', { userAddress: 'work' }, null],
  ['one whose zone the merchant has removed has none', { userAddress: 'moved' }, null],
  ['with its branch it has one', { userAddress: 'work', branch: 'b' }, 'far'],
  [
    'that of the former branch goes where nobody has looked up the address',
    { userAddress: 'unknown', branch: 'b' },
    null,
  ],
  ['a branch that delivers elsewhere has none', { branch: 'b', mode: 'Delivery' }, null],
  [
    'one that was found for a search stays until there is an address',
    { userAddress: null, branch: 'b', zoneid: 'found' },
    'found',
  ],
  ['that of an address goes with it', { userAddress: null }, null],
  ['and goes with its branch', { userAddress: null, branch: 'b' }, null],
])('the zone follows address and branch: %s', (_case, change, zone) => {
  setContext(change)
  expect(vimo.datas.cart).toMatchObject({ ...change, zoneid: zone })
})
