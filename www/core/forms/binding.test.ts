/*
 * Builds forms from field descriptions, puts them on the page and plays the customer on them by
 * choices, clicks and events sent by hand. What counts is the DOM afterwards: the values of inputs
 * and selects, the ARIA attributes and what is displayed. Several tests bind the same fields again
 * or fill them from a record, which must leave a choice standing and the display in step with the
 * value.
 */
import Mustache from 'mustache'
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import { vimo } from '../vimo'
import type { FieldDescription } from './description'
import { choose, field, openPage, put } from './fixture'

beforeEach(() => openPage())

/**
 * The fields need a form around them: a country select looks for its state select within the
 * closest form.
 */
const build = (...fields: FieldDescription[]): JQuery => put(vimo.forms.builder({ id: 'f', fields }))
const yesNo = [
  { value: '1', label: 'forms.wizard.submit', showWhenTrue: '#more' },
  { value: '0', label: 'forms.wizard.back', hideWhenTrue: '#more' },
]

// Boxes, groups and tags take off their own namespaced listeners before they add them again.
// Listeners piled up by repeated binding would toggle the box several times per click, and an even
// number would bring back the old value.
test('what is bound again reacts once, and keeps what the customer chose', () => {
  const change = vi.fn()
  build(
    { type: 'checkbox', name: 'box', value: '1' },
    { type: 'yesno', name: 'optin', value: '0', values: yesNo },
    { type: 'tagsBtns', name: 'tags', values: [{ name: 'hot', selected: true }, { name: 'mild' }] },
    { type: 'select', name: 'country', values: 'vimo.datas.countries', value: 'CA' },
    { type: 'select', name: 'state', values: 'vimo.datas.states', value: 'QC' },
  )
  expect([field('country').value, field('state').value]).toEqual(['CA', 'QC'])
  choose('state', 'ON')
  $(field('optin')).on('change', change)
  // Binding sets a select to its data-value. ON outlasts this since the change wrote it there in
  // place of QC.
  for (let times = 0; times < 3; times++) vimo.forms.bindFields.all()
  expect(field('state').value).toBe('ON')

  $('.checkbox').trigger('click')
  $('.yesno button').first().trigger('click')
  $('.field_Tags button').last().trigger('click')
  expect([field('box').value, field('optin').value, $('.field_Tags').attr('data-selected-tags')]).toEqual([
    '0',
    '1',
    'hot,mild',
  ])
  expect(change).toHaveBeenCalledTimes(1)

  // ON is no state of the US group, so the first one shown, AL, takes its place and goes into
  // data-value too, where the next binding finds it.
  choose('country', 'US')
  vimo.forms.bindFields.all()
  expect([field('country').value, field('state').value]).toEqual(['US', 'AL'])
  // The masks may follow the country.
  $(field('country')).on('change', () => vimo.forms.bindFields.all())
  // Binding anew in the middle of the change would set the select back to the old country, had the
  // capturing listener not stored the new one in data-value first.
  for (const country of ['CA', 'US', 'CA']) {
    choose('country', country)
    expect(field('country').value).toBe(country)
  }
})

test('a check box follows the value that it is given from outside', () => {
  build({ type: 'checkbox', name: 'box', value: '1' })
  vimo.forms.fillFromObj({ box: '0' })
  expect($('.checkbox').attr('aria-checked')).toBe('false')
  // The click flips what the icon shows, not what the input holds. Had the icon kept its tick,
  // this click would write 0 again.
  $('.checkbox').trigger('click')
  expect(field('box').value).toBe('1')
})

test('a phone number that is no whole one says so until it is mended', async () => {
  build({ type: 'phone', name: 'phone' })
  const type = (value: string, event: string): void => {
    field('phone').value = value
    field('phone').dispatchEvent(new Event(event, { bubbles: true }))
  }
  const message = (): string => $('.input-status-message').text()
  type('514555', 'blur')
  expect(message()).toContain('area code')
  type('5145551', 'input')
  expect(message()).toContain('area code')
  type('', 'input')
  expect([message(), field('phone').dataset.inputStatus]).toEqual(['', undefined])
  // A button that he presses stays where it is until he lets go of it.
  document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  type('514555', 'blur')
  expect(message()).toBe('')
  document.body.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }))
  await expect.poll(message).toContain('area code')
})

test('a group of buttons shows the value that it is given from outside, and what belongs to it', () => {
  // The paragraph has to be there first: binding applies the value 0 at once and hides it.
  put('<p id="more">More</p>')
  build({ type: 'yesno', name: 'optin', value: '0', values: yesNo })
  const chosen = (): unknown => [
    $('.yesno .active').attr('value'),
    $('.yesno .fa-check').length,
    $('#more').css('display'),
  ]
  expect(chosen()).toEqual(['0', 1, 'none'])
  // Nobody clicks a button here: the change of the hidden input makes the group look for the
  // button with its value.
  choose('optin', '1')
  expect(chosen()).toEqual(['1', 1, 'block'])
})

test('the postal code follows the country of its address', () => {
  build(
    { type: 'select', name: 'address.country', values: 'vimo.datas.countries', value: 'CA' },
    {
      type: 'select',
      name: 'address.state',
      values: '<option value="SELECT">-</option><optgroup data-country="CA"><option value="QC">QC</option></optgroup>',
      value: 'QC',
    },
    { type: 'text', name: 'address.zipcode', mask: 'postalcode', value: 'H2X 1Y4' },
  )
  const zip = field('address.zipcode')
  expect([zip.minLength, zip.maxLength]).toEqual([6, 7])
  choose('address.country', 'CA')
  expect(zip.value).toBe('H2X 1Y4')
  // The old code doesn't fit the rule of the US and is cleared. The state falls back to SELECT,
  // which is why the markup above offers that option.
  choose('address.country', 'US')
  expect([zip.value, zip.getAttribute('mask'), zip.dataset.country, zip.maxLength]).toEqual(['', 'zipcode', 'US', 5])
  expect([field('address.state').value, $('optgroup').css('display')]).toEqual(['SELECT', 'none'])
  zip.value = '10001'
  expect(vimo.forms.validateMask(zip)).toBe(true)
  // A country without postal rules ends the handler early, so the field keeps those of the US.
  choose('address.country', 'XX')
  expect(zip.dataset.country).toBe('US')
})

test('masks wait for the countries; one field that cannot be bound stops no other', () => {
  vi.useFakeTimers()
  const { countries } = vimo.datas
  delete vimo.datas.countries
  // The first field names a country that has no entry; the second must get its mask all the same.
  put('<input name="z" mask="postalcode" data-country="ZZ"><input name="p" mask="phone">')
  vi.advanceTimersByTime(1000)
  // Without its attribute maxLength reads -1: no mask is bound yet, however long the wait.
  expect(field('p').maxLength).toBe(-1)
  vimo.datas.countries = countries
  vi.advanceTimersByTime(100)
  expect(field('p').maxLength).toBe(15)
  vi.useRealTimers()
})

test('selects hide and show what their options name', () => {
  put('<p id="one">1</p><p id="two">2</p>')
  build({
    type: 'select',
    name: 'kind',
    hideOnChange: '#one, #two',
    values: [
      { value: 'a', lang: 'forms.wizard.back', showWhenTrue: '#two' },
      { value: 'b', label: 'B' },
    ],
  })
  // A change first hides both paragraphs, then shows what the chosen option names. The option b
  // names nothing, so both stay hidden.
  choose('kind', 'a')
  expect([$('#one').css('display'), $('#two').css('display')]).toEqual(['none', 'block'])
  choose('kind', 'b')
  expect($('#two').css('display')).toBe('none')
})

test('a label names its control', () => {
  build(
    { type: 'text', name: 'city', label: 'City' },
    { type: 'yesno', name: 'optin', label: 'News', values: yesNo },
    { type: 'text', name: 'own', id: 'ownId', label: 'Own' },
  )
  expect(field('city').labels![0]!.textContent).toBe('City')
  expect(field('own').labels![0]!.htmlFor).toBe('ownId')
  // The value of a group of buttons is in a hidden input, which a label can't point to, so the
  // group refers to the label instead.
  expect(document.getElementById($('.yesno').attr('aria-labelledby')!)!.textContent).toBe('News')
})

test('the fields of a table are named by their headings', () => {
  build(
    {
      type: 'table',
      cols: [{ locale: 'forms.calendar.month' }, { locale: 'forms.calendar.year' }],
      rows: [
        {
          cols: [
            { type: 'text', name: 'month' },
            { type: 'number', name: 'year' },
          ],
        },
      ],
    },
    {
      type: 'availability',
      cols: ['Sunday', 'Monday'],
      rows: [{ label: 'forms.calendar.time', name: 'days', gName: 'open', general: '1', values: ['1', '0'] }],
    },
  )
  // Two fields of the first table, then three of the second. The first cell of a row lends its
  // name only if it holds no control. In the first table it holds the month field, so the column
  // alone names the fields there.
  const names = $('table')
    .find('[aria-labelledby]')
    .get()
    .slice(0, 5)
    .map((one) =>
      one
        .getAttribute('aria-labelledby')!
        .split(' ')
        .map((id) => document.getElementById(id)!.textContent),
    )
  expect(names).toEqual([
    ['Choose the month, now'],
    ['Choose the year, now'],
    ['Time', 'Available'],
    ['Time', 'Sunday'],
    ['Time', 'Monday'],
  ])
})

test('an address keeps its state and postal code, whatever the country of the customer', async () => {
  const address = [
    { type: 'select', name: 'address.country', values: 'vimo.datas.countries', value: '{{country}}' },
    { type: 'select', name: 'address.state', values: 'vimo.datas.states', value: '{{state}}' },
    { type: 'text', name: 'address.zipcode', mask: 'postalcode', value: '{{zipcode}}' },
  ]
  const texas = { country: 'US', state: 'TX', zipcode: '75001' }
  const quebec = { country: 'CA', state: 'QC', zipcode: 'H2X 1Y4' }
  const markup = vimo.forms.builder({ id: 'f', fields: address })
  const shown = (): unknown => vimo.forms.read('#f').address
  /** The masks load when the first field asks for them. */
  const masksLoaded = (): Promise<unknown> => import('./pattern')

  put(Mustache.render(markup, texas))
  await masksLoaded()
  expect(shown()).toEqual(texas)
  // A change of country resets the state and clears a code that doesn't fit, so the state and code
  // of the record must still stand once that has run.
  vimo.forms.fillFromObj(quebec, 'address')
  await masksLoaded()
  expect(shown()).toEqual(quebec)
  vimo.forms.fillFromObj(texas, 'address')
  await masksLoaded()
  expect(shown()).toEqual(texas)
  expect(field('address.zipcode').maxLength).toBe(5)
})
