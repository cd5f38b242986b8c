import { until } from '../../../../core/wait'
import { isWorkedOut } from '../../../cart/modules/update/refresh'

/** Goes on once the cart's amounts are those of this moment. Returns what ends the wait early. */
export const whenWorkedOut = (then: () => void): (() => void) =>
  until(isWorkedOut, { every: 20, limit: 10_000 }, then, then)
