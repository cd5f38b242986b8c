import { $ } from '../../core/dom'
import { icon, textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { productAt } from './status'
import { heldProduct, isLost } from './store'

/** A product that hasn't come in time is awaited for so many milliseconds more. */
const lateness = 300_000

/** In place of the page of a product that there isn't, or that hasn't come. If it comes after all, its page opens. */
export function showMissing(id = ''): void {
  const { system } = vimo.modules
  const isOnItsWay = vimo.isUUID(id) && (!productAt(id) || isLost(id))
  const title = textOf(isOnItsWay ? 'system.slowConnection' : 'products.page.invalidID')
  system.title.set(title)
  system.hideAllPages()
  system.outContent(/* html */ `
<section class="unavailableScreen" role="alert">
  ${isOnItsWay ? icon('spinner', 'fa-spin') : icon('warning')}
  <h2>${title}</h2>
  <button type="button" class="btn btn-primary btn-lg backButton" vimo-lang="system.back"></button>
</section>`)
  const screen = $('.unavailableScreen')
  screen.find('.backButton').on('click', () => system.goBack())
  if (!vimo.isUUID(id)) return
  const isOver = (): boolean => !screen[0]?.isConnected || !!heldProduct(id)
  until(isOver, { every: 500, route: location.hash, limit: lateness }, () => {
    if (screen[0]?.isConnected) system.showAgain()
  })
}
