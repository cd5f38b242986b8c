import { mapsService, type Place, suggestPlaces } from '../../../../core/maps'
import { vimo } from '../../../../core/vimo'
import { typedAddress, usualPhone } from './fcts'
import { fieldOf, rowOf, setField, showSearch } from './fields'

type Found = NonNullable<Parameters<typeof vimo.functions.geoLocation.getPosition>[0]>
export type Position = Parameters<Found>[0]

/** What a place that the customer picks tells of his address. */
export interface FoundPlace {
  stnumber: string
  street: string
  city: string
  state: string
  country: string
  zip: string
}

/** Milliseconds that a tap beside the search needs to take effect. */
const tapTime = 300

interface SearchOptions {
  form: JQuery
  /** The device's position; when missing, the device is asked. */
  position?: Position
  cback?: (place?: FoundPlace) => void
  noFocus?: boolean
}

/**
 * Offers places while the customer types his address, and fills the form from the one that he picks. Without the maps
 * service he writes his address himself.
 */
export async function google_api({ form, position, cback, noFocus }: SearchOptions): Promise<void> {
  const [search] = fieldOf(form, 'google_address').get() as HTMLInputElement[]
  if (!search) return vimo.log('C', 'no autoComplete field found!')
  if (form.attr('data-autoComplete-bound')) return vimo.log('I', 'autoComplete already bound')
  form.attr('data-autoComplete-bound', 'true')
  const isNew = !fieldOf(form, 'id').val()
  bindTyping(form, search, isNew)
  const maps = await mapsService()
  if (!search.isConnected) return
  // Whoever fills in another field by now stays there.
  const { activeElement } = document
  const isWaiting = isNew && !noFocus && (activeElement === search || !form[0]!.contains(activeElement))
  if (!maps) {
    vimo.log('W', 'No places can be suggested: the address has to be typed')
    rowOf(form, 'google_address').addClass('hidden')
    takeTyped(form, search)
    if (isWaiting) fieldOf(form, 'stnumber').trigger('focus')
    return cback?.()
  }
  let isFirst = true
  const prefer = suggestPlaces(maps, search, (picked) => {
    const place = read(picked)
    if (!place) {
      vimo.log('W', 'No result from place_changed')
      takeTyped(form, search)
      return focusMissing(form)
    }
    showSearch(form, false)
    fill(form, place)
    if (isFirst) cback?.(place)
    isFirst = false
  })
  const near = (found?: Position): void => {
    const { latitude: lat, longitude: lng } = found ? found.coords : {}
    if (lat && lng) prefer({ lat, lng })
  }
  if (position === undefined) vimo.functions.geoLocation.getPosition(near)
  else near(position)
  if (isWaiting) search.focus()
  // He may have typed his address before the service came.
  const isSearching = form.attr('data-step') === 'search' && search === document.activeElement
  if (isSearching && search.value) search.dispatchEvent(new Event('input'))
  cback?.()
}

/** Who lives where the service knows no place, or takes none, fills in the rest himself. */
function takeTyped(form: JQuery, search: HTMLInputElement): void {
  if (form.attr('data-step') !== 'search') return
  const { stnumber, street } = typedAddress({ _full: search.value }) ?? {}
  showSearch(form, false)
  setField(form, 'stnumber', stnumber)
  setField(form, 'street', street)
  takeUsualPhone(form)
}

function takeUsualPhone(form: JQuery): void {
  const phone = usualPhone(vimo.datas.user)
  if (phone) setField(form, 'usePhone', phone)
}

function read({ parts }: Place): FoundPlace | undefined {
  if (!Object.keys(parts).length) return undefined
  const { street_number, route, locality, administrative_area_level_1: state, country, postal_code } = parts
  return {
    stnumber: street_number?.long ?? '',
    street: route?.long ?? '',
    city: locality?.long ?? '',
    state: state?.short ?? '',
    country: country?.short ?? '',
    zip: postal_code?.long ?? '',
  }
}

function fill(form: JQuery, { country, state, zip, ...place }: FoundPlace): void {
  // The states and the mask of the postal code follow the country.
  const values = { country, state, zipcode: zip, ...place }
  for (const [name, value] of Object.entries(values)) if (value) setField(form, name, value)
  takeUsualPhone(form)
  focusMissing(form)
}

function focusMissing(form: JQuery): void {
  const missing = form
    .find<HTMLInputElement>('input[required]')
    .filter((_, field) => !field.value && field.getClientRects().length > 0)
  missing.first().trigger('focus')
}

/** What the former place has brought is no part of a new address any more once another one is searched. */
function bindTyping(form: JQuery, search: HTMLInputElement, isNew: boolean): void {
  search.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter') return
    // Enter takes the suggestion; the form isn't ready to be sent.
    event.preventDefault()
    event.stopPropagation()
  })
  if (!isNew) return
  const begun = ['country', 'state'].map((name) => [name, String(fieldOf(form, name).val() ?? '')] as const)
  // He may just be tapping on a suggestion, or on what closes the form.
  search.addEventListener('change', () => setTimeout(() => search.value && takeTyped(form, search), tapTime))
  search.addEventListener('input', () => {
    if (form.attr('data-step') === 'search') return
    for (const name of ['stnumber', 'street', 'city', 'zipcode']) setField(form, name, '')
    for (const [name, value] of begun) setField(form, name, value)
    showSearch(form, true)
    vimo.scrollTo(search, 0)
  })
}
