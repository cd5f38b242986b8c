import { forVisitor } from '../../../../core/customer'
import { vimo } from '../../../../core/vimo'

/** Milliseconds for which an order waits for the device's position. */
const patience = 3000

/** Goes on with the device's position: at once when it is known, else without it a moment later. */
export function withPosition(then: (coords: object | '') => void): void {
  const goOn = forVisitor(then)
  let isOver = false
  const timer = setTimeout(() => {
    isOver = true
    vimo.log('failed to get position, submit order')
    goOn('')
  }, patience)
  vimo.functions.geoLocation.getPosition((position) => {
    if (isOver) return vimo.log('Order already submitted, stop.')
    isOver = true
    clearTimeout(timer)
    goOn(position ? position.coords : '')
  })
}
