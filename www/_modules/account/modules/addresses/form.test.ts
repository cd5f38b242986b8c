/*
 * Fills in the real address form for a place in the United States and submits it, to see that a
 * missing state is reported and that choosing one clears the fault.
 */
import { expect, test, vi } from 'vitest'
import { comes } from '../../../../core/fixture'
import { choose, field, openPage, put } from '../../../../core/forms/fixture'
import '../../../../core/templates/builders'
import '../../../../core/templates/root'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import '../../account'
import { _form } from './form'
import { formView } from './view'

test('an address in the United States needs its state', async () => {
  openPage()
  vimo.datas.user = { id: 'c', type: 'user', phone: '5145550101' }
  vimo.cfg.user = { geoip: null }
  vimo.scrollTo = vi.fn()
  put(render('form', () => template.account.addresses.parts.form(), formView()))
  _form({ form: '#addAddressForm' })
  const typed = { alias: 'Office', stnumber: '12', street: 'Main Street', city: 'Albany', usePhone: 'home' }
  // The country comes first because its change decides which states are offered. With no address,
  // no known region and QC not among them, none is preselected, so the field stays empty and
  // required.
  choose('address.country', 'US')
  for (const [name, value] of Object.entries({ ...typed, zipcode: '12207' })) choose(`address.${name}`, value)
  document.querySelector('form')!.requestSubmit()
  await comes(() => expect(field('address.state').dataset.fault).toBe('required'))
  choose('address.state', 'NY')
  expect(field('address.state').dataset.fault).toBeUndefined()
})
