import { openMerchant } from '../demo/merchant'
import { branchRules } from '../www/_modules/branchs/fcts'
import { nowAt } from '../www/core/time/timeZones'
import { type Measure, ratio } from './measure'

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
]
export default measures
