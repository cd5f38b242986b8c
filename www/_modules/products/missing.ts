import { $ } from '../../core/dom'
import { icon, textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'

/** In place of the page of a product that there isn't. */
export function showMissing(): void {
  const { system } = vimo.modules
  system.title.set(textOf('products.page.invalidID'))
  system.hideAllPages()
  system.outContent(/* html */ `
<section class="unavailableScreen" role="alert">
  ${icon('warning')}
  <h2 vimo-lang="products.page.invalidID"></h2>
  <button type="button" class="btn btn-primary btn-lg backButton" vimo-lang="system.back"></button>
</section>`)
  $('.unavailableScreen .backButton').on('click', () => system.goBack())
}
