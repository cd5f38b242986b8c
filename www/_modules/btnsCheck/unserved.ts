import { changed } from '../../core/changed'
import { onPageClick } from '../../core/clicks'
import { $ } from '../../core/dom'
import { textOf } from '../../core/markup'
import { addressOf, serverOf } from '../../core/rules/delivery'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { AddressRecord } from '../account/protocol'
import { isReached } from '../branchs/fcts'
import './template'

const text = (name: string): string => textOf(`cart.failed.unserved.${name}`)

/** An address to which the branch of the order doesn't deliver, and the branch that does. */
const unserved = (): string => /* html */ `
{{#isAsking}}${text('asking')} <b>{{street}}</b>.{{/isAsking}}
{{^isAsking}}
{{#server}}
<b>{{branch}}</b> ${text('byBranch')} <b>{{street}}</b>.
{{#isReached}}<button type="button" class="btn btn-default btn-sm orderFromServer">${text('orderFrom')} {{name}}</button>{{/isReached}}
{{/server}}
{{^server}}${text('byAll')} <b>{{street}}</b>.{{/server}}
<a href="#!/cart/selectAddress/force">{{#server}}${text('otherAddress')}{{/server}}{{^server}}${text('otherWay')}{{/server}}</a>
{{/isAsking}}`

addTemplates('btnsCheck', { unserved })

declare module '../../core/templates' {
  interface ReasonTemplates {
    unserved: typeof unserved
  }
}

/** What each entry says: the gate runs while a finger is on one of them. */
const told = new WeakMap<Element, string>()

/** For which branch, with which zones, the server was asked last whether it delivers to an address. */
const asked = new WeakMap<AddressRecord, string>()

/** What is kept with an address was true once, and for one branch: the server is asked before anybody reads that nobody delivers there. */
function isAsked(address: AddressRecord): boolean {
  const { branchs, cart } = vimo.datas
  const question = [cart.branch, ...Object.keys(branchs[cart.branch ?? '']?.configs?.zones ?? {})].join()
  if (asked.get(address) === question) return !asking.has(address)
  asked.set(address, question)
  if (!address.id) return true
  asking.add(address)
  void Promise.resolve(vimo.modules.cart.selectAddress.findServer(address)).then((isFound) => {
    asking.delete(address)
    if (!isFound) asked.delete(address)
    changed()
  })
  return false
}
const asking = new WeakSet<AddressRecord>()

/** Among the reasons that hold an order back, names the branch that does deliver to its address, and offers it. */
export function offerServer(): void {
  const { branchs, cart, user } = vimo.datas
  const address = addressOf(cart, user)
  if (!address) return
  const isAsking = !isAsked(address)
  const id = serverOf(address)
  const { checkStatus, userCanView } = vimo.modules.branchs._fcts
  const html = render('unservedAddress', () => template.btnsCheck.unserved(), {
    isAsking,
    branch: branchs[cart.branch ?? '']?.name,
    street: [address.stnumber, address.street].filter(Boolean).join(' '),
    server: id && id !== cart.branch && userCanView(id) ? branchs[id] : undefined,
    // One that is offline has nothing to offer.
    isReached: isReached(checkStatus._init({ branch: id, mode: 'Delivery', isCartBranch: false })),
  })
  for (const entry of $('li[data-error="address_not_served"]').toArray()) {
    if (told.get(entry) !== html) vimo.layout.outContent(entry, html)
    told.set(entry, html)
  }
}

// The order is made by the branch that delivers there. Its customer stays on his page.
onPageClick('.orderFromServer', () => {
  const address = addressOf(vimo.datas.cart, vimo.datas.user)
  const [branch, zone] = [serverOf(address)!, address?.branch?.zone]
  void vimo.modules.cart.selectAddress.take({ branch, zone, address: address?.id, route: location.hash })
})
