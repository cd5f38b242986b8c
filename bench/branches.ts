/*
 * Sets limits on what handling branches may cost the client. One measure judges them in this
 * process through `branchRules`, the other sends a thousand of them to the page through
 * `routeEvent`. Both compare that with plain JSON work on the same records, so each `most` is a
 * factor and not a time.
 */
import { openMerchant } from '../demo/merchant'
import { branchRules } from '../www/_modules/branchs/fcts'
import { nowAt } from '../www/core/time/timeZones'
import type { Root } from '../www/core/vimo'
import { type Measure, ratio, ratioInPage } from './measure'

declare const vimo: Root

const measures: Measure[] = [
  {
    name: 'The judgement of every branch for an order, against a JSON round trip of them',
    most: 1,
    run() {
      const { branches: branchs, options } = openMerchant()
      const now = new Date()
      const { checkStatus } = branchRules({
        datas: { branchs, options },
        now: (branch) => ({ now, clock: nowAt(branch, now) }),
        log: () => {},
      })
      const order = { mode: 'Delivery', duetime: 'asap' }
      return ratio(
        () => Object.keys(branchs).map((branch) => checkStatus._init({ cart: { ...order, branch } })),
        () => JSON.parse(JSON.stringify(branchs)),
      )
    },
  },
  {
    name: 'A list of 1,000 branches that arrives, against reading its text',
    most: 1.5,
    async run({ demo, open }) {
      const own = Object.values(demo.merchant.branches)
      const page = await open()
      return ratioInPage(
        page,
        (own) => {
          // `Object.fromEntries` keeps one entry for a key, so each copy needs an id of its own
          // for a thousand to arrive.
          const copies = Array.from({ length: 1000 }, (_, place) => {
            const id = crypto.randomUUID()
            return [id, { ...own[place % own.length], id }]
          })
          const text = JSON.stringify(Object.fromEntries(copies))
          const read = (): unknown => JSON.parse(text)
          const take = (): void =>
            vimo.modules.system.routeEvent({ module: 'system', action: 'getBranchs', datas: read() as never })
          // Both read the text, so a result of 1 would mean that taking the branches in adds
          // nothing to the parsing; 1.5 leaves it half a parse.
          return [take, read]
        },
        own,
      )
    },
  },
]
export default measures
