import { $ } from '../../core/dom'
import { fetchLate, isLate } from '../../core/late'
import { openInRelease, tellingMyself, usePart } from '../../core/parts'
import { currentRoute, isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { nextTask } from '../../core/wait'
import { catchingUp } from './outage'

/** Milliseconds for which the former page stays while a file loads. */
const patience = 400

type Parts<Screen> = NonNullable<Screen> extends (...parts: infer Given) => unknown ? Given : never

/**
 * Opens a screen: `open(vimo.modules.cart.main, 'show')`. It is taken from its owner at this moment, because a host or
 * a theme may have replaced it. One that isn't there, or can't be fetched, says so and offers to try again.
 */
export function open<Owner extends object, Name extends keyof Owner & string>(
  owner: Owner | undefined,
  name: Name,
  ...parts: Parts<Owner[Name]>
): true {
  const screen: unknown = owner?.[name]
  if (typeof screen !== 'function') {
    showUnavailable()
    return true
  }
  const page = document.body.getAttribute('vimo-page-hash')
  const isHere = (): boolean => document.body.getAttribute('vimo-page-hash') === page
  const { hash } = location
  // On the way back, the address changes a moment before the router hears of it.
  const isWanted = (): boolean => isHere() && location.hash === hash
  const fail = (error: unknown): void => {
    if (isHere()) showUnavailable('tryLater')
    void openInRelease(isHere)
    // The file of its owner has come without it.
    if (typeof owner?.[name] !== 'function') return
    vimo.log('E', `The page ${page} could not be opened by ${name}: ${(error as Error)?.message ?? error}`)
    throw error
  }
  const show = (): unknown => tellingMyself(() => Reflect.apply(owner![name] as typeof screen, owner, parts))
  const goOn = (): unknown => (isFull() ? makeWay().then(() => isWanted() && show()) : show())
  const fetched = (): Promise<unknown> => {
    const waiting = setTimeout(() => isHere() && showWaiting(), patience)
    // A screen whose file comes when the customer has gone on must not take the next page away.
    const drawn = fetchLate(screen).then(() => isWanted() && goOn())
    return drawn.finally(() => clearTimeout(waiting))
  }
  try {
    const drawn = isLate(screen) ? fetched() : goOn()
    if (drawn instanceof Promise) drawn.catch(fail)
  } catch (error) {
    fail(error)
  }
  return true
}

/** Takes the former page away while the next one, or its file, is still on its way. */
export function showWaiting(): void {
  const { system } = vimo.modules
  system.hideAllPages()
  system.outContent('')
  vimo.spin('#Pane-Content .colwrapper')
}

const content = (): HTMLElement | null => document.getElementById('Pane-Content')

/** There is so much on the page that a slow phone needs a while to take it away. */
const isFull = (): boolean => (content()?.getElementsByTagName('*').length ?? 0) > 1000

/** Takes the former page away in a task of its own, so that the customer's next tap needn't wait for all of it. */
async function makeWay(): Promise<void> {
  const steps = [
    // A long list goes in two parts.
    () => content()?.classList.add('goes'),
    () => vimo.modules.system.hideAllPages(),
    () => content()?.classList.remove('goes'),
  ]
  for (const step of steps) {
    await nextTask()
    step()
    // Has the browser lay the page out now, not together with the next one.
    content()?.getBoundingClientRect()
  }
}

/** In place of a screen that can't be shown. What it lacks may be there in a moment: it opens by itself then. */
export function showUnavailable(further?: 'tryLater'): void {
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
  if (further) usePart(catchingUp, ({ tryLater }) => tryLater())
}

/**
 * With the server in reach the page is loaded anew: after an update the files that this page knows are gone. Without
 * it, a reload would take the page away from the customer.
 */
function tryAgain(): void {
  if (vimo.socketStatus === 'Connected') location.reload()
  else vimo.modules.system.showAgain()
}

/** Draws the page of the address anew. */
export function showAgain(): void {
  $('body').removeAttr('vimo-page-hash')
  vimo.modules.system.hashChanged(location.hash.replace(/^#!/, ''))
}

/** What the menu offers, and for how much, goes by the mode and the due time. */
export function showMenuAgain(): void {
  const page = document.body.getAttribute('vimo-page') ?? ''
  const isOfMenu = ['categories', 'category', 'product', 'productBuilder', 'subcategory'].includes(page)
  if (isOfMenu || currentRoute() === 'account/favoriteProducts') return vimo.modules.system.showAgain()
  // Beside other pages there is the navigation.
  if ($('#Pane-Categories .nav-list').length) vimo.modules.categories.load()
  // Opened anew, it would send on whoever can't order right now.
  if (page === 'complements') vimo.modules.products.load('complements')
}

/** The merchant may give a branch another menu while somebody orders there: what the page has is the former one then. */
export function followMenu(): void {
  const { branchs, cart, categories } = vimo.datas
  const { branch } = cart
  if (!branch || !branchs[branch] || !$('#Pane-Categories .nav-list').length) return
  const present = categories[vimo.modules.categories._branch(branch)]
  if (present !== 'loading' && !isFilled(present)) usePart(catchingUp, ({ showOtherMenu }) => showOtherMenu())
}

/** The page that shows goes by another mode or due time now. The checkout keeps what the customer has typed. */
export function followChoice(): void {
  const { cart, checkout } = vimo.modules
  showMenuAgain()
  if (location.hash === '#!/checkout') void checkout.load()
  if (location.hash !== '#!/cart') return
  // Without a mode there are no amounts, of which a refresh would tell.
  if (!vimo.datas.cart.mode) cart.main.redraw()
  // Beside the order, people can be added in some modes only.
  cart.side.display()
}
