import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import type { Point } from '../../core/functions/geolocation'
import { join } from '../../core/late'
import { isOn } from '../../core/rules/flags'
import { currentRoute } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { modeOf } from '../branchs/fcts'
import { branchList } from './branchList'
import { keepSearch } from './keepSearch'
import type { BranchRow, ResultView, SearchAnswer } from './protocol'
import './resultsTemplate'
import { isSearchOutdated, setSearching } from './search'

/** The list doesn't wait longer for a device that takes its time to tell where it is. */
const positionPatience = 1500

/** Where the device is, else where the server guesses the customer. */
function findPosition(): Promise<Point | undefined> {
  const [lat, lng] = vimo.cfg.user.geoip?.ll ?? []
  const guess = lat !== undefined && lng !== undefined ? { lat, lng } : undefined
  return new Promise((resolve) => {
    setTimeout(resolve, positionPatience, guess)
    vimo.functions.geoLocation.getPosition((position) => {
      const { latitude, longitude } = position ? position.coords : {}
      resolve(latitude && longitude ? { lat: latitude, lng: longitude } : undefined)
    })
  })
}

/** Shows the branches that a search has found, the nearest first, with their ways and a map. */
async function parseSearchResults(answer: SearchAnswer): Promise<void> {
  const { cart } = vimo.datas
  const searched = answer.search?.lat ? answer.search : undefined
  const [list] = $('.branchSearchResultList').get()
  const origin = searched ?? (await findPosition())
  // Whoever has gone on to another page meanwhile stays there, and whoever has come back begins anew.
  const isHere = currentRoute().startsWith('home') && list?.isConnected
  if (isHere) setSearching(false)
  if (isSearchOutdated()) return
  const rows = branchList.rowsOf(answer)
  changed()
  if (!isHere) return
  const [only] = rows
  if (only && rows.length === 1 && cart.mode === 'Delivery' && cart.branch === only.id)
    return home._onBranchSelect(only.id, only.zoneid)
  branchList.arrange(rows, origin)
  const view = viewOf(answer, rows, origin)
  draw(view)
  bindSelect()
  if (rows.length && origin) {
    // Nobody may pick a branch that moves away under his finger.
    const wrapper = $('.branchSearchResultWrapper').attr('aria-busy', 'true').prop('inert', true)
    await branchList.showRoads(rows, origin, !searched)
    wrapper.removeAttr('aria-busy').prop('inert', false)
    // Another search may have taken its place meanwhile.
    if (!wrapper[0]?.isConnected) return
  }
  vimo.modules.cart.selectAddress.paginate(view)
  if (rows.length) home.drawMap(rows, origin)
}

/** The branch can have an order ready at the due time. */
function takesOrder(branch: string): boolean {
  const status = vimo.modules.branchs._fcts.checkStatus._init({ branch })
  return !!status && status.global
}

function viewOf(answer: SearchAnswer, rows: BranchRow[], origin?: Point): ResultView {
  const { branchs, cart } = vimo.datas
  const { mode } = cart
  const { min, max } = vimo.modules.branchs.functions.getLeadTimes({
    branchs: rows.map(({ id }) => branchs[id]!),
    mode,
  })
  return {
    geocodefailed: answer.geocoding === 'FAILED',
    showbranchs: rows.length > 0,
    offersPickup: mode === 'Delivery' && answer.geocoding !== 'FAILED' && pickupTile().length > 0,
    canOrder: rows.some(({ id }) => takesOrder(id)),
    hasMode: rows.some(({ id }) => isOn(modeOf(branchs[id], mode)?.enabled)),
    branchs: rows,
    mode,
    leadtime: min === max ? min : { min, max },
    origin,
  }
}

const pickupTile = (): JQuery => $('.modeTiles [value="Carryout"]:enabled')

function draw(view: ResultView): void {
  const { branchSelection } = template.home
  const [message, list] = [$('.branchSearchResultMessage'), $('.branchSearchResultList')]
  vimo.layout.outContent(
    message,
    render('home_branch_selectionMsg', () => branchSelection.message.manage(), view),
  )
  vimo.layout.outContent(
    list.toggle(view.showbranchs),
    render('home_branch_selection', () => branchSelection.layout(), view),
  )
  message.find('.pickUp').on('click', () => {
    pickupTile().trigger('click')
    vimo.scrollTo('.newCustomerBox', 300)
  })
  vimo.scrollTo(message, 500)
  // The form was locked while it searched, and has lost the keyboard: it goes on at what was found.
  if (document.activeElement === document.body) message.attr('tabindex', -1)[0]?.focus({ preventScroll: true })
  for (const { id } of view.branchs) vimo.modules.branchs.updateSelectionItem(id)
}

function bindSelect(): void {
  $('.branchSelect')
    .off('click')
    .on('click', ({ currentTarget }) => {
      const { branchid, zoneid } = currentTarget.dataset
      if (branchid) home._onBranchSelect(branchid, zoneid)
    })
}

/** The customer has found his branch: what he searched for goes along. */
function _onBranchSelect(id: string, zoneid?: string | null): void {
  const { branchs, cart } = vimo.datas
  const { branchs: branch, cart: choices, signin } = vimo.modules
  keepSearch()
  cart.searchOptions = { ...cart.searchOptions, branch: branchs[id], zoneid }
  const duetime = $('[name="search.duetime"]').val()
  if (duetime) choices.duetime.set(String(duetime))
  signin.guestClicked()
  branch.branchSelect(id, zoneid)
}

const home: typeof vimo.modules.home = join(vimo.modules.home, { parseSearchResults, _onBranchSelect })

declare module '../../core/vimo' {
  interface HomeModules {
    parseSearchResults: typeof parseSearchResults
    _onBranchSelect: typeof _onBranchSelect
  }
}
