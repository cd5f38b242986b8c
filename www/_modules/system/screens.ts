import { $ } from '../../core/dom'
import { pathExists } from '../../core/functions/arrays'
import { vimo } from '../../core/vimo'

type Member = (...parts: unknown[]) => unknown

/**
 * The function at a path of the module registry, such as "cart.main.show", as it is at this moment: a host or a theme
 * may have replaced it, and a module may not be there.
 */
export function member(path: string): Member | undefined {
  const owner = pathExists<Record<string, unknown>>(vimo.modules, path.slice(0, path.lastIndexOf('.')))
  const found = owner ? owner[path.slice(path.lastIndexOf('.') + 1)] : undefined
  return typeof found === 'function' ? (found.bind(owner) as Member) : undefined
}

/** Opens a screen. One that isn't there, or can't be fetched, says so and offers to try again. */
export function open(path: string, ...parts: unknown[]): true {
  const screen = member(path)
  if (!screen) {
    showUnavailable()
    return true
  }
  const page = document.body.getAttribute('vimo-page-hash')
  const fail = (error: unknown): never => {
    vimo.log('E', `The screen ${path} could not be opened: ${(error as Error)?.message ?? error}`)
    if (document.body.getAttribute('vimo-page-hash') === page) showUnavailable()
    throw error
  }
  try {
    const drawn = screen(...parts)
    if (drawn instanceof Promise) drawn.catch(fail)
  } catch (error) {
    fail(error)
  }
  return true
}

/** In place of a screen that can't be shown. */
function showUnavailable(): void {
  const { system } = vimo.modules
  system.title.set('<span vimo-lang="system.unavailable.title"></span>')
  system.hideAllPages()
  vimo.scrollTo('#toTopOfTheWorld', 300)
  system.outContent(/* html */ `
<section class="unavailableScreen" role="alert">
  <i class="fa fa-map-signs" aria-hidden="true"></i>
  <h2 vimo-lang="system.unavailable.title"></h2>
  <p vimo-lang="system.unavailable.text"></p>
  <button type="button" class="btn btn-primary btn-lg tryAgain" vimo-lang="system.unavailable.tryAgain"></button>
  <a class="btn btn-default btn-lg" href="#!/home" vimo-lang="system.unavailable.home"></a>
</section>`)
  $('.unavailableScreen .tryAgain').on('click', tryAgain)
}

/**
 * With the server in reach the page is loaded anew: after an update the files that this page knows are gone. Without
 * it, a reload would take the page away from the customer.
 */
function tryAgain(): void {
  if (vimo.socketStatus === 'Connected') return location.reload()
  $('body').removeAttr('vimo-page-hash')
  vimo.modules.system.hashChanged(location.hash.replace(/^#!/, ''))
}
