import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { google_api } from './places'

const part = (kind: string, name: string): object => ({ types: [kind], short_name: name, long_name: name })

test('whoever searches for another place begins in his own province again', async () => {
  let pick = (): void => {}
  const getPlace = (): object => ({
    address_components: [
      part('route', 'Rideau'),
      part('locality', 'Ottawa'),
      part('administrative_area_level_1', 'ON'),
      part('country', 'CA'),
    ],
  })
  vi.stubGlobal('google', {
    maps: {
      places: {
        Autocomplete: class {
          addListener = (_event: string, heard: () => void): void => void (pick = heard)
          getPlace = getPlace
        },
      },
    },
  })
  openSite({ scrollTo: vi.fn() })
  const names = ['google_address', 'stnumber', 'street', 'city', 'zipcode', 'state', 'country']
  document.body.innerHTML = `<form>${names.map((name) => `<input name="address.${name}">`).join('')}</form>`
  const form = $('form')
  const field = (name: string): HTMLInputElement => form.find<HTMLInputElement>(`[name="address.${name}"]`)[0]!
  const shown = (): string[] => ['street', 'city', 'state', 'country'].map((name) => field(name).value)
  field('state').value = 'QC'
  field('country').value = 'CA'
  await google_api({ form, position: false, noFocus: true })
  pick()
  expect(shown()).toEqual(['Rideau', 'Ottawa', 'ON', 'CA'])
  field('google_address').dispatchEvent(new Event('input'))
  expect(shown()).toEqual(['', '', 'QC', 'CA'])
})
