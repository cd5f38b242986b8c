import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { mend } from '../../core/mend'
import { merge } from '../../core/merge'
import type { CategoryRecord } from '../../core/records'
import { currentRoute } from '../../core/state'
import { vimo } from '../../core/vimo'
import { showMenuAgain } from '../system/screens'
import { isCurrent, outdate, show } from './loading'
import { categoriesOf, currentMenu } from './view'

// What a change of categories means for the customer who has their products before him, or in his cart.

/** Many categories may turn at the same minute, or be changed in a row: within so many milliseconds they count as one change. */
const pause = 100
let timer: ReturnType<typeof setTimeout> | undefined

/** Draws the page anew, once for all that has changed, unless the customer has gone on. */
function showAgainSoon(): void {
  const { hash } = location
  clearTimeout(timer)
  timer = setTimeout(() => location.hash === hash && vimo.modules.system.showAgain(), pause)
}

/** Takes the fields of a category that the merchant has changed. */
function _update(datas: Partial<CategoryRecord> & { clientid: string; id: string }): void {
  const { clientid, id } = datas
  const records = Object.hasOwn(vimo.datas.categories, clientid) ? categoriesOf(clientid) : {}
  const record = Object.hasOwn(records, id) ? records[id] : undefined
  if (!record) return
  mend(merge(record, datas))
  const isShownAs = record.isAvailable
  record.isAvailable = categories._fcts.isAvailable(id)
  if (record.isAvailable !== isShownAs) judgeProducts([record])
  // Whoever has its products before him can't order them any more, or can again. A page of categories has it among them.
  const isOnShow = currentRoute().startsWith(`category/${id}`) || $('.categoriesPage').length > 0
  if (record.isAvailable !== isShownAs && isOnShow) showAgainSoon()
  // Its texts may stand in a heading too.
  for (const text of $(`[vimo-lang*="${CSS.escape(id)}"]`).toArray()) vimo.functions.language.parseLocales(text)
  if (record.isAvailable) return
  $('.categoriesList li')
    .filter((_, entry) => entry.dataset.id === id)
    .hide()
  // If it comes back, so does its entry, with the next page of the menu.
  outdate()
}

/** Categories as they have come, without what the client has noted on them since. */
const textOf = (records: Record<string, CategoryRecord>): string =>
  JSON.stringify(records, (key, value) => (/^(hasslaves|isAvailable|products[A-Z].*)$/.test(key) ? undefined : value))

/** Brings the page in line with categories that have come anew, given the former ones. */
function _compare(former: Record<string, CategoryRecord>): void {
  const turned = Object.values({ ...categoriesOf(), ...former }).filter(
    ({ id }) => !!former[id]?.isAvailable !== categories._fcts.isAvailable(id),
  )
  // Each outage brings them once more. Mostly they are the same: the navigation stays as the customer has opened it.
  if (isCurrent() && textOf(former) === textOf(categoriesOf())) vimo.datas.categories[currentMenu()] = { ...former }
  else show()
  if (!turned.length) return
  judgeProducts(turned)
  showMenuAgain()
}

/** Products can only be had while their category can: those in the cart, and wherever else the page shows them. */
function judgeProducts(turned: CategoryRecord[]): void {
  const ids = new Set(turned.map(({ id }) => id))
  const { cart, products } = vimo.modules
  cart.reprice()
  for (const item of Object.values(vimo.datas.products))
    if (typeof item === 'object' && ids.has(item.divisionid ?? '')) products.single._parseReceived({ datas: { item } })
}

const members = { _compare, _update }
const categories: typeof vimo.modules.categories = join(vimo.modules.categories, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface CategoriesModules extends Members {}
}
