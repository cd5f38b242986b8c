/*
 * Checks the markup that the builder makes from a description. Whole forms and fields looked up by
 * name go onto the page, a single control is parsed in a loose element, and where wrapping and
 * escaping count, the string itself is compared. Tests that need another language or a list of
 * their own set it before they build, since the markup depends on it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { vimo } from '../vimo'
import type { FieldDescription, FormDescription } from './description'
import { field, openPage, put } from './fixture'

beforeEach(() => openPage())

/**
 * Gives back the element around the control, so that a description without a control shows as an
 * empty one.
 */
const control = (description: FieldDescription): Element => {
  const holder = document.createElement('div')
  holder.innerHTML = vimo.forms.builder_types.field(description)
  return holder
}

test('a form carries the ids, blocks and rows that modules rely on', () => {
  put(
    vimo.forms.builder({
      id: 'profile',
      attr: 'data-ignored',
      fieldsets: [
        {
          legend: 'forms.wizard.back',
          inline_fields_grp_cls: 'narrow',
          fieldsets: [{ fields: [{ type: 'text', name: 'a.b', cls: 'alert-info wide' }] }],
        },
        { type: 'unknown', fields: [{ type: 'text', name: 'left.out' }] },
      ],
      button: { label: 'forms.wizard.submit', block: true },
    } as FormDescription),
  )
  const form = document.querySelector('form#profile')!
  expect(form.firstElementChild!.className).toContain('profileResult')
  expect(form.querySelector('.profileFields legend')!.textContent).toBe('Back')
  // The class alert-info arrives as grp-info, while the other class stays as given. The dotted
  // name is kept whole.
  expect(form.querySelector('.form-group-row.narrow[data-group="0"] .grp-info.wide [name="a.b"]')).toBeTruthy()
  expect(form.querySelector('.submitBtn')!.textContent).toBe('Submit')
  expect(form.hasAttribute('data-ignored')).toBe(false)
  expect(form.querySelector('[name="left.out"]')).toBeNull()
})

test.each<[string, FormDescription, string]>([
  ['without any content', { wrapId: 'w' }, '<div class="wFields clearfix">UNKNOWN</div>'],
  ['with an empty tab', { id: 'f', tabs: [{ id: 't' }] }, 'id="t">UNKNOWN</div>'],
])('a form %s says so', (_name, description, expected) => {
  expect(vimo.forms.builder({ ...description, fieldsOnly: true })).toContain(expected)
})

test('wrappers take the field once and as it is; tags of the template around the form pass', () => {
  const markup = vimo.forms.builder({
    id: 'f',
    wrap: '<i>{{content}}</i>{{content}}',
    fields: [{ type: 'hidden', name: 'price', value: '{{&price}} "$&"', wrapField: '[{{field}}]' }],
  })
  // A dot matches no line break, so this also asks for a form on one line. The second content tag
  // stays as text, as the wrapper takes the form once.
  expect(markup).toMatch(/^<i><form.*\[<div.*<\/form><\/i>\{\{content\}\}$/)
  // As the replacement text of a plain string replace, $& would stand for the matched text; here
  // it comes through as written. Quotes and ampersands are escaped, except for the ampersand
  // inside the tag.
  expect(markup).toContain('value="{{&price}} &quot;$&amp;&quot;"')
})

// The time span includes both ends: from 5 in steps of 5 up to 20.
test.each<[string, FieldDescription, string, string[]]>([
  [
    'a time span',
    { type: 'timespan', minval: 5, maxval: 20, interval: 5, value: 10 },
    'option',
    ['5', '10', '15', '20'],
  ],
  ['no choice too', { type: 'select', values: [{ value: '', label: 'None' }] }, 'option', ['']],
  ['the countries', { type: 'select', values: 'vimo.datas.countries' }, 'option', ['CA', 'US']],
  [
    'ready markup',
    { type: 'select', beforeOptions: '<option value="SELECT">', values: '<option value="{{x}}">' },
    'option',
    ['SELECT', '{{x}}'],
  ],
])('a select offers %s', (_name, description, selector, values) => {
  const found = [...control(description).querySelectorAll<HTMLOptionElement>(selector)]
  expect(found.map(({ value }) => value)).toEqual(values)
})

test('states stand in a group per country', () => {
  const groups = [
    ...control({ type: 'select', name: 's', values: 'vimo.datas.states', value: 'QC' }).querySelectorAll('optgroup'),
  ]
  // The class holds the code of the country, by which the binding shows one group and hides the
  // others.
  expect(groups.map(({ className, label }) => [className, label])).toEqual([
    ['select-state-CA', 'Canada'],
    ['select-state-US', 'United-States of America'],
  ])
  expect(groups[0]!.querySelector('[selected]')!.getAttribute('value')).toBe('QC')
})

test('a select without options is reported; an unknown type gives no control', () => {
  vimo.log = vi.fn()
  control({ type: 'select', name: 'mode' })
  expect(vimo.log).toHaveBeenCalledWith('W', 'No values for field type select, name:mode')
  // Plain objects inherit a member named constructor, which a bare lookup by type would find.
  expect(control({ type: 'constructor' }).innerHTML).toBe('')
})

test.each([
  ['en_CA', true],
  ['fr_CA', false],
])('the currency sign in %s stands before the amount: %s', (language, first) => {
  openPage(language)
  const group = control({ type: 'money', name: 'tip' }).querySelector('.input-group')!
  expect(group.firstElementChild!.matches('.input-group-addon')).toBe(first)
})

test('a table makes a row for each item of a list', () => {
  Object.assign(vimo.datas, {
    sizes: [
      { id: 's', name: 'Small "S"' },
      { id: 'l', name: 'Large' },
    ],
  })
  put(
    vimo.forms.builder_types.field({
      type: 'table',
      rows: {
        type: 'iterate',
        from: 'vimo.datas.sizes',
        cols: [{ type: 'text', name: 'sizes.%i.id%', value: '%i.name%' }],
      },
    }),
  )
  // The placeholder %i.id% makes the names sizes.s and sizes.l. An unescaped quote would end the
  // first value after the word Small.
  expect([field('sizes.s').value, field('sizes.l').value]).toEqual(['Small "S"', 'Large'])
})
