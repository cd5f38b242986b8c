import { openMerchant } from '../demo/merchant'
import { branchStatus } from '../www/_modules/branchs/fcts'
import { nowAt } from '../www/core/time/timeZones'
import { type Measure, ratio } from './measure'

const measures: Measure[] = [
  {
    name: 'The order gate’s judgement of every branch, against a JSON round trip of them',
    most: 0.5,
    run() {
      const branches = Object.values(openMerchant().branches)
      const now = new Date()
      return ratio(
        () =>
          branches.map((branch) =>
            branchStatus({ branch, mode: 'Delivery', duetime: 'asap', now, clock: nowAt(branch, now) }),
          ),
        () => JSON.parse(JSON.stringify(branches)),
      )
    },
  },
]
export default measures
