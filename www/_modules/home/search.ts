import { $ } from '../../core/dom'
import { fetchAfterwards, freeLine } from '../../core/firstScreen'
import { validateMask } from '../../core/forms/masks'
import { fetchLate, isLate, join } from '../../core/late'
import type { Place } from '../../core/maps'
import { textOf } from '../../core/markup'
import { fetchPart } from '../../core/parts'
import type { BranchRecord } from '../../core/records'
import { storeKey } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { branchsIn } from './fcts'
import type { AddressSearch } from './protocol'

/** Milliseconds after which a search without an answer is given up. */
const answerPatience = 15_000

const form = (): JQuery<HTMLFormElement> => $('#newCustBranchLookup')
/** The fields of a name in the form, or in a part of it. */
const field = (name: string, part: JQuery = form()): JQuery<HTMLInputElement> =>
  part.find<HTMLInputElement>('input, select').filter((_, element) => element.name === `search.${name}`)
const button = (): JQuery => form().find('.submitBtn')
const modeOf = (): string => String(field('mode').val() ?? '')
/** The fields of the chosen mode: an address, or a state and a city. */
const modeFields = (): JQuery => form().find(`.searchMode_${modeOf()}`)
const row = (element: JQuery): JQuery => element.closest('.form-group-row')

const isPicked = (list: JQuery): boolean => list.val() !== 'SELECT' && Boolean(list.val())

/** Frees the search, or says what it still lacks. */
function allowSearch(allowed: boolean): void {
  button().prop('disabled', !allowed).toggleClass('disabled', !allowed)
  const hint = allowed ? '' : textOf(`home.boxes.newcust.missing.${missing()}`)
  const place = $('.searchHint')
  if (place.attr('data-hint') !== hint) vimo.layout.outContent(place.attr('data-hint', hint), hint)
}

/** What the customer fills in next. */
function missing(): 'mode' | 'address' | 'place' | 'zipcode' | 'city' {
  if (!isPicked(field('mode'))) return 'mode'
  if (modeOf() !== 'Delivery') return 'city'
  if (!field('address').val()) return 'address'
  return hasZipcode() ? 'place' : 'zipcode'
}

/** The form has changed since the last search: what that finds is no answer to it any more. */
let isOutdated = false
export const isSearchOutdated = (): boolean => isOutdated

/** What was found goes with what was asked: the order would be for another address, or another day, than the form says. */
function dropResults(): void {
  isOutdated = true
  home.clearSearchResults()
}

/** The prompt of a list can't be chosen any more once something else has been. */
const closePrompt = (list: JQuery): void => void list.find('[value="SELECT"]').prop('disabled', true)

/** Binds the search for a branch and the form to sign in beside it, those of them that the page has. */
function bindForms(): void {
  if (form().length) {
    vimo.forms.bindFields.all(form())
    vimo.forms.onSubmit(form(), { submit: search })
    // Only the customer's own hand counts: the list of due times renews itself.
    form()[0]!.addEventListener('input', dropResults)
    bindCities()
    bindModes()
    bindAddress()
  }
  void freeLine().then(() => vimo.modules.signin.bindSigninForm())
}

/** A state shows its cities only, and one that has a single city needs no choice of it. */
function bindCities(): void {
  const cityForm = form().find('.searchMode_Carryout')
  const [state, city] = [field('state', cityForm), field('city', cityForm)]
  const check = (): void => allowSearch(isPicked(state) && isPicked(city))
  city.on('change.search', () => {
    closePrompt(city)
    if (!isPicked(state)) {
      // The city tells its province.
      state.val(city.find('option:selected').attr('data-state') ?? 'SELECT')
      vimo.forms.status.clear(state)
    }
    check()
  })
  state.val('SELECT').on('change.search', () => {
    closePrompt(state)
    const groups = city.find('optgroup')
    const own = groups.filter((_, group) => group.dataset.state === state.val())
    groups.not(own).prop('disabled', true).hide()
    own.prop('disabled', false).show()
    const cities = own.find<HTMLOptionElement>('option')
    city.prop('disabled', false).val('SELECT')
    if (cities.length === 1) city.val(cities[0]!.value).trigger('change')
    check()
  })
}

/** The tiles and the list of modes are one choice; it decides what else is asked. */
function bindModes(): void {
  const modes = field('mode')
  const tiles = form().find<HTMLButtonElement>('.modeTiles button')
  tiles.on('click', ({ currentTarget: tile }) => {
    const { top } = tile.getBoundingClientRect()
    modes.val(tile.value).trigger('change')
    // The words above the tiles are those of the mode: whatever their length, the tile stays under the finger.
    scrollBy({ top: tile.getBoundingClientRect().top - top, behavior: 'instant' })
  })
  hideModes()
  row(field('duetime')).hide()
  allowSearch(false)
  modes.val('SELECT').on('change.search', () => {
    const mode = modeOf()
    tiles.each((_, tile) => void $(tile).attr('aria-pressed', String(tile.value === mode)))
    if (mode !== 'SELECT') form().attr('data-mode', mode)
    changeMode(mode)
  })
}

function hideModes(): void {
  form().find('.searchMode').hide()
  row(field('duedate')).hide()
}

function changeMode(mode: string): void {
  const isMode = mode !== 'SELECT'
  const subtitle = $('.HOME_heading .newCustSubtitle')
  if (isMode) vimo.layout.outContent(subtitle, `<span vimo-lang="home.boxes.newcust.subtitle${mode}"></span>`)
  field('duedate').val('')
  home.clearSearchResults()
  hideModes()
  allowSearch(false)
  closePrompt(field('mode'))
  field('mode').toggleClass('alert-danger', !isMode)
  if (!isMode) return
  row(field('duetime')).toggle(mode !== 'Catering')
  row(field('duedate')).toggle(mode === 'Catering')
  modeFields().show()
  // The list will begin with the nearest branch: the device has time to tell where it is.
  vimo.functions.geoLocation.getPosition()
  // The file that shows the results comes while the customer fills in the rest.
  fetchAfterwards(() => fetchLate(home.parseSearchResults))
  // Whoever has looked at another way to order goes on with what he had filled in.
  if (mode === 'Inhouse' || (mode === 'Delivery' ? isVouched : isPicked(field('city', modeFields())))) allowSearch(true)
  else if (mode === 'Carryout') proposeState()
  if (mode === 'Delivery') void offerPlaces()
  vimo.functions.forms.timeSelection.generate(field('duetime'), { mode })
}

/** The customer's own state, or the only one that there is. */
function proposeState(): void {
  const state = field('state', modeFields())
  const offered = state.find<HTMLOptionElement>('optgroup option').toArray()
  const own = offered.find(({ value }) => value === vimo.cfg.user.geoip?.region)
  const chosen = own ?? (offered.length === 1 ? offered[0] : undefined)
  field('city', modeFields()).prop('disabled', true)
  if (chosen) state.val(chosen.value)
  if (isPicked(state)) state.trigger('change')
}

const addressParts = {
  stnumber: 'street_number',
  street: 'route',
  city: 'locality',
  state: 'administrative_area_level_1',
  country: 'country',
  zipcode: 'postal_code',
}

/** The maps service suggests addresses: a new text counts for nothing until the customer has chosen or vouched for it. */
let suggests = false

const hasZipcode = (): boolean => validateMask(field('zipcode', modeFields()), 'zipcode')

/** The address is one that can be searched. */
let isVouched = false
const allowAddress = (allowed: boolean): void => allowSearch((isVouched = allowed))
const checkAddress = (): void => allowAddress(Boolean(field('address').val()) && hasZipcode())

function bindAddress(): void {
  suggests = isVouched = false
  const delivery = form().find('.searchMode_Delivery')
  // With his own postal code a customer gets on whose address nobody suggests.
  field('zipcode', delivery).on('input.search', checkAddress)
  field('address')
    .attr('autocomplete', 'off')
    .on('input.search', () => {
      for (const name of ['stnumber', 'street', 'city', 'state', 'lat', 'lng']) field(name, delivery).val('')
      if (suggests) allowAddress(false)
      else checkAddress()
      // On a phone the suggestions need the room above the keyboard.
      if (['xs', 'sm'].includes(vimo.layout.getWindowSize())) vimo.scrollTo(field('address'), 0)
    })
}

const places = (): Promise<typeof import('../../core/maps')> => import('../../core/maps')
fetchAfterwards(places)

/** Lets the customer choose among known addresses. Where the maps service doesn't come in time he writes his own. */
async function offerPlaces(): Promise<void> {
  const [input] = field('address').get()
  if (!input || input.dataset.places) return
  input.dataset.places = 'asked'
  const fields = modeFields()
  vimo.blockUI({ target: fields })
  const service = await fetchPart(places).catch(() => undefined)
  const maps = await service?.mapsService()
  vimo.unblockUI(fields)
  if (!service || !maps || !input.isConnected) return
  suggests = true
  const prefer = service.suggestPlaces(maps, input, takePlace)
  vimo.functions.geoLocation.getPosition((position) => {
    const { latitude: lat, longitude: lng } = position ? position.coords : {}
    if (lat && lng) prefer({ lat, lng })
  })
  // He may have typed his address before the service came.
  if (input.value && input === document.activeElement) input.dispatchEvent(new Event('input'))
}

/** Fills the form from a place; one with a postal code is searched at once. */
function takePlace({ parts, at }: Place): void {
  const fields = modeFields()
  allowAddress(false)
  if (!parts.country) return vimo.log('W', ['No such place', field('address').val()])
  for (const [name, kind] of Object.entries(addressParts)) field(name, fields).val(parts[kind]?.short ?? '')
  field('lat', fields).val(at?.lat ?? 0)
  field('lng', fields).val(at?.lng ?? 0)
  const zipcode = field('zipcode', fields)
  if (vimo.datas.countries?.[parts.country.short]) zipcode.attr('data-country', parts.country.short)
  checkAddress()
  if (!button().prop('disabled')) return form()[0]!.requestSubmit()
  zipcode.trigger('focus')
}

/** The form shows that a search is under way, or takes the next one. */
export function setSearching(isSearching: boolean): void {
  // An answer that comes late or twice changes nothing of what the customer has begun to fill in.
  if (isSearching === button().find('.fa-spin').length > 0) return
  form().find('input, select, button').prop('disabled', isSearching)
  button().find('.fa').toggleClass('fa-search', !isSearching).toggleClass('fa-refresh fa-spin', isSearching)
}

/** A search by city needs one, and a catering order a day: points at what is missing. */
function isComplete(mode: string): boolean {
  const place = ['state', 'city'].map((name) => field(name, modeFields()))
  const missing = (mode === 'Catering' ? [field('duedate'), ...place] : place).find((one) => !isPicked(one))
  if (missing) vimo.forms.status.set(missing, 'error', '<span vimo-lang="forms.errors.required"></span>')
  missing?.one('change', () => vimo.forms.status.clear(missing))
  return !missing
}

function search(): void {
  const { branchs, cart: record } = vimo.datas
  const { cart, signin } = vimo.modules
  const mode = modeOf()
  if (!isPicked(field('mode'))) return void field('mode').addClass('alert-danger')
  if (mode !== 'Delivery' && !isComplete(mode)) return
  const given = (vimo.forms.read(modeFields()).search ?? {}) as AddressSearch
  const duetime = String(field('duetime').val() ?? '')
  const duedate = String(field('duedate').val() ?? '')
  const datas = { search: { ...given, mode, duetime } }
  home.clearSearchResults()
  isOutdated = false
  signin.checkGuestRequirements()
  setSearching(true)
  cart.mode.set(mode)
  cart.duedate.set(duedate || null)
  cart.duetime.set(duetime)
  if (mode === 'Catering') beginQuote(duedate)
  vimo.storage.setItem(storeKey('branchSearchData'), JSON.stringify(datas))
  const options = { duetime, mode, time: vimo.Date.get() }
  if (mode !== 'Delivery') {
    const items = branchsIn(Object.values(branchs), given.state, given.city)
    record.searchOptions = { ...options, branch: items[0] }
    return void showFound(items)
  }
  const { address: full, city, state, country, stnumber, street } = given
  // In capitals, as customers' own addresses have it: after the sign-in they are compared.
  const zipcode = given.zipcode?.toUpperCase()
  const [lat, lng] = [Number(given.lat), Number(given.lng)]
  record.searchOptions = {
    ...options,
    address: { full, city, state, country, stnumber, street, zipcode, lat, lng },
    lat,
    lng,
  }
  cart.save()
  let loss: number | null
  const ask = (): void => {
    loss = vimo.vars._lastSocketLoss
    vimo._emit({ module: 'branchs', action: 'searchByAddress', refModule: 'home', datas })
  }
  ask()
  const isAnswered = (): boolean => {
    // The answer comes as a message of its own, so the link doesn't know that it has got lost with a connection.
    if (loss !== vimo.vars._lastSocketLoss && vimo.socketStatus === 'Connected') ask()
    return !button().find('.fa-spin').length
  }
  until(isAnswered, { every: 500, route: '#!/home', limit: answerPatience }, () => {}, regret)
}

/** A catering begins with its day, by which the menu is judged: for noon, until its customer says more. */
function beginQuote(day: string): void {
  const { cart } = vimo.datas
  const duedate = `${day} 12:00`
  const isSent = cart.catering?.status && cart.catering.status !== 'Saved'
  if (!isSent && Date.parse(duedate.replace(' ', 'T')) > Date.now()) cart.catering = { ...cart.catering, duedate }
}

async function showFound(items: BranchRecord[]): Promise<void> {
  await home.parseSearchResults({ items })
  // The file of the results can't be had, which the customer has been told: he may try again.
  if (isLate(home.parseSearchResults)) setSearching(false)
}

/** The answer may still come. */
function regret(): void {
  setSearching(false)
  vimo.layout.outContent(
    '.branchSearchResultMessage',
    render('home_noAnswer', () => template.home.noAnswer()),
  )
}

const home: typeof vimo.modules.home = join(vimo.modules.home, { bindForms })

declare module '../../core/vimo' {
  interface HomeModules {
    bindForms: typeof bindForms
  }
}
