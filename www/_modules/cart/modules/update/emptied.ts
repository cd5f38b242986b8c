import { customerNames, hasAccount } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { byId } from '../../names'

export interface EmptyOptions {
  /** Stay on a page that only makes sense with an order. */
  noRedirect?: boolean
  /** Somebody else draws the side cart. */
  noSideRender?: boolean
  /** The cart was ordered: nobody has taken anything out of it. */
  isOrdered?: boolean
  cback?: () => void
}

/** Brings the page in line with a cart that has been emptied. */
export function emptied({ noRedirect, noSideRender, cback }: EmptyOptions): void {
  const { datas, modules } = vimo
  vimo.scrollTo(byId('top'), 300)
  if (!noRedirect && /^#!\/(checkout|complements)$/.test(location.hash)) {
    vimo.log('L', 'cart.empty, goto home')
    location.hash = '#!/home'
  }
  modules.cart.setLastChanged()
  modules.products.bindClientSelection?.(true)
  resetClientList()
  for (const id of datas.fullCount ?? [])
    $(`#Product${CSS.escape(id)} button`)
      .removeClass('disabled')
      .prop('disabled', false)
  datas.fullCount = []
  const [customer] = datas.cart.customers
  // A guest says who he is for each order: the next one in this browser may be somebody else's.
  if (customer) customer.name = (hasAccount() && customerNames(datas.user!).firstname) || undefined
  if (!noSideRender) modules.cart.side?.display({ force: true, isWorkedOut: true })
  vimo.log('L', 'Cart has been cleared.')
  cback?.()
}

/** The list of customers on small screens holds one again. */
function resetClientList(): void {
  const list = $('#viewClientCart').find('select').addBack('select')
  if (!list.length) return
  const text = `${vimo.functions.language.getLocale('cart.customers.client')} #1`
  list.empty().append($('<option value="0" selected></option>').text(text))
}
