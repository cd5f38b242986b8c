import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { google_api } from './places'

const part = (kind: string, name: string): object => ({ types: [kind], short_name: name, long_name: name })
/**
 * Has no street number and no postal code; such parts are read as empty and leave their fields
 * untouched.
 */
const ottawa = {
  address_components: [
    part('route', 'Rideau'),
    part('locality', 'Ottawa'),
    part('administrative_area_level_1', 'ON'),
    part('country', 'CA'),
  ],
}
/** Takes the suggestion. */
let pick = (): void => {}
const field = (name: string): HTMLInputElement => $<HTMLInputElement>(`[name="address.${name}"]`)[0]!

beforeEach(() => {
  openSite({ scrollTo: vi.fn() })
  vi.stubGlobal('google', {
    maps: {
      places: {
        Autocomplete: class {
          addListener = (_event: string, heard: () => void): void => void (pick = heard)
          getPlace = (): object => ottawa
        },
      },
    },
  })
  const names = ['google_address', 'stnumber', 'street', 'city', 'zipcode', 'state', 'country']
  // There is no field for the id, so the form counts as that of a new address, and typing in the
  // search may clear it.
  document.body.innerHTML = `<form>${names.map((name) => `<input name="address.${name}">`).join('')}</form>`
  // Has to be set before google_api runs, because it remembers the country and state found then as
  // the ones to return to.
  field('state').value = 'QC'
  field('country').value = 'CA'
})

test('whoever searches for another place begins in his own province again', async () => {
  const shown = (): string[] => ['street', 'city', 'state', 'country'].map((name) => field(name).value)
  await google_api({ form: $('form'), position: false })
  pick()
  expect(shown()).toEqual(['Rideau', 'Ottawa', 'ON', 'CA'])
  // Typing after a pick drops what the place brought: ON goes back to QC, and street and city
  // become empty.
  field('google_address').dispatchEvent(new Event('input'))
  expect(shown()).toEqual(['', '', 'QC', 'CA'])
})

test('the search takes the keyboard, but from nobody who has begun to type before it could be used', async () => {
  await google_api({ form: $('form'), position: false })
  expect(document.activeElement).toBe(field('google_address'))
  $('form').removeAttr('data-autoComplete-bound')
  // A focused field inside the form, other than the search, keeps the focus when the service
  // arrives.
  field('city').focus()
  await google_api({ form: $('form'), position: false })
  expect(document.activeElement).toBe(field('city'))
})

test('an address that the start screen has brought stays when the service comes, which only suggests places for a search', async () => {
  field('google_address').value = '1450 Rachel, Ottawa'
  field('street').value = 'Rachel'
  const asked = vi.fn()
  field('google_address').addEventListener('input', asked)
  // The index is also the expected count of input events: 0 at the step fields, then 1 at the step
  // search, where the search has text and still holds the focus from the first round.
  for (const [times, step] of ['fields', 'search'].entries()) {
    await google_api({ form: $('form').attr('data-step', step).removeAttr('data-autoComplete-bound'), position: false })
    expect(field('street').value).toBe('Rachel')
    expect(asked).toHaveBeenCalledTimes(times)
  }
})
