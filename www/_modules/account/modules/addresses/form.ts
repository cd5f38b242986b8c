import { $, type Target } from '../../../../core/dom'
import { isFilled, isGuestHere } from '../../../../core/state'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../protocol'
import type { AddressFields } from './fcts'
import { fieldOf, frameOf, rowOf, setField, showSearch } from './fields'
import './formTemplate'
import { type FoundPlace, google_api, type Position } from './places'
import { save } from './saving'

/** What an address form needs to know of the place where it stands. */
export interface FormOptions {
  /** The address that is being changed; nothing for a new one. */
  id?: string | false
  form?: Target
  thisAddress?: AddressRecord
  position?: Position
  /** Called once the search can be used, and once more with the first place that is picked. */
  onPlaceChange?: (place?: FoundPlace) => void
  /** The keyboard stays where it is. */
  noFocus?: boolean
  /** Gets the address once it is saved. */
  cback?: (address: AddressRecord) => void
}

const required = ['alias', 'stnumber', 'street', 'city', 'zipcode']

/** Binds an address form: fields that follow others, the search for the place, and saving. */
export function _form(options: FormOptions): void {
  const { id, thisAddress, cback } = options
  const form = $<HTMLFormElement>((options.form ?? '#addAddressForm') as JQuery<HTMLFormElement>)
  const isNew = !id
  if (id) frameOf(form).attr('data-id', id)
  for (const name of required) fieldOf(form, name).prop('required', true)
  followChoices(form, thisAddress)
  // A guest has given his number beside the form, and has no other address.
  for (const name of ['usePhone', 'phone', 'phoneType']) rowOf(form, name).toggleClass('hidden', isGuestHere())
  fieldOf(form, 'usePhone').prop('required', !isGuestHere())
  rowOf(form, 'isDefault').toggleClass('hidden', vimo.datas.user?.type !== 'user')
  rowOf(form, 'useNow').addClass('hidden')
  setField(form, 'useNow', isNew ? '1' : '0')
  if (isNew && !isGuestHere() && !isFilled(vimo.datas.user?.addresses)) {
    setField(form, 'isDefault', '1')
    rowOf(form, 'isDefault').addClass('hidden')
  }

  form.on('change', 'input[type="text"]', ({ target }) => void (target.value = target.value.trim()))
  vimo.forms.onSubmit(form, {
    messages: Object.fromEntries(
      required.map((name) => [`address.${name}`, { required: `account.address.${name}.errormessages.notEmpty` }]),
    ),
    submit: (_, { address }) => void save(form, address as AddressFields, cback),
    invalid: ([first]) => vimo.scrollTo($(first!).closest('.form-group'), 300),
  })
  frameOf(form)
    .find('.saveAddress')
    .off('click')
    .on('click', () => !form.prop('inert') && form[0]?.requestSubmit())
  showSearch(form, isNew && !thisAddress?.street)
  void google_api({ ...options, form, cback: options.onPlaceChange })
}

/** Fields that others depend on. */
function followChoices(form: JQuery, address?: AddressRecord): void {
  const follow = (name: string, act: (value: string) => void): void => {
    const field = fieldOf(form, name)
    const run = (): void => act(String(field.val() ?? ''))
    field.off('.address').on('change.address', run)
    run()
  }
  follow('addresstype', (type) => toggle(rowOf(form, 'business'), type !== 'residential'))
  follow('usePhone', (choice) => {
    const isOwn = choice === 'custom'
    toggle(rowOf(form, 'phone').add(rowOf(form, 'phoneType')), isOwn)
    fieldOf(form, 'phone').prop('required', isOwn)
  })
  follow('country', (country) => {
    const state = fieldOf(form, 'state')
    const groups = state.find<HTMLOptGroupElement>('optgroup')
    const own = groups.filter((_, group) => group.dataset.country === country)
    groups.not(own).prop('disabled', true).hide()
    own.prop('disabled', false).show()
    const states = own.find<HTMLOptionElement>('option').toArray()
    state.prop('required', states.length > 0)
    const isOffered = (value?: string | null): boolean => states.some((option) => option.value === value)
    const likely = [state.val() as string | null, address?.state, vimo.cfg.user.geoip?.region, 'QC'].find(isOffered)
    if (state.val() !== likely) setField(form, 'state', likely)
  })
}
