/*
 * Tests the form for the customer's details: which birthdays are refused, how phone numbers are
 * kept, and how a save deals with changes made meanwhile. The cases put a customer into
 * vimo.datas, open the form with init, submit it and look at what reaches the fake _emit. The
 * clock is replaced too, since the birthday is judged against it. As the work after a submit is
 * asynchronous, the checks wait for it.
 */
import { expect, test, vi } from 'vitest'
import { comes } from '../../../../core/fixture'
import { field, openPage, put } from '../../../../core/forms/fixture'
import '../../../../core/templates/builders'
import '../../../../core/templates/root'
import { vimo } from '../../../../core/vimo'
import '../../account'
import { init } from './edit'

test('a birthday that lies ahead, or is typed only in part, is pointed out and not saved', async () => {
  openPage()
  // Months count from zero, so today is 5 January 2026 and a birthday in 2062 lies ahead.
  Object.assign(vimo, { Date: { get: () => new Date(2026, 0, 5) }, blockUI: vi.fn(), unblockUI: vi.fn() })
  vimo.datas.user = { id: 'c', type: 'user', firstname: 'Zoé', lastname: 'Roy', phone: '4185550100' }
  init()
  const born = field('account.birthdate')
  // Returns how many requests have gone out since the page was opened, not just for this date: 0
  // after the three bad ones, then 1.
  const save = async (birthdate: string, isPartial = false): Promise<number> => {
    born.value = birthdate
    // The browser's validity is read-only, so an own property covers it. With badInput set, an
    // empty value stands for a date typed in part; configurable lets the next call define it
    // again.
    Object.defineProperty(born, 'validity', { value: { badInput: isPartial }, configurable: true })
    document.querySelector('form')!.requestSubmit()
    // Nothing signals that a save was refused, so the test gives it a few milliseconds in which a
    // request could go out.
    await new Promise((resolve) => setTimeout(resolve, 5))
    return vi.mocked(vimo._emit).mock.calls.length
  }
  // 0062 is what a year of two digits gives: it lies in the past and must be refused all the same.
  for (const [date, isPartial] of [['2062-04-17'], ['0062-04-17'], ['', true]] as const) {
    expect(await save(date, isPartial)).toBe(0)
    expect(born.dataset.fault).toBe('invalid')
  }
  expect(await save('1962-04-17')).toBe(1)
})

test.each([
  ['FR', '0612345678'],
  // Some are shorter than any in North America.
  ['HK', '51234567'],
])(
  'a customer from a country that the site does not list keeps it, with his number there: %s',
  async (country, phone) => {
    openPage()
    Object.assign(vimo, { Date: { get: () => new Date() }, blockUI: vi.fn(), unblockUI: vi.fn() })
    // The masks come with a file of their own.
    put('<input name="masked" mask="phone" value="4185550100">')
    // The mask has to be at work before the form opens, or the test couldn't show that it leaves
    // foreign numbers alone.
    await comes(() => expect(field('masked').value).toBe('1(418) 555-0100'))
    vimo.datas.user = { id: 'c', type: 'user', firstname: 'Zoé', lastname: 'Roy', country, phone }
    init()
    expect(field('account.country').value).toBe(country)
    document.querySelector('form')!.requestSubmit()
    // Allows a space between any two digits: 51234567 matches as it stands and as 5123 4567.
    const own = expect.stringMatching([...phone].join(' ?'))
    const account = expect.objectContaining({ country, phone: own })
    await comes(() =>
      expect(vi.mocked(vimo._emit)).toHaveBeenCalledWith(expect.objectContaining({ datas: { account } })),
    )
  },
)

test('what has been changed in another tab stays, unless it is changed here too', async () => {
  openPage()
  Object.assign(vimo, { Date: { get: () => new Date() }, blockUI: vi.fn(), unblockUI: vi.fn() })
  vimo.datas.user = { id: 'c', type: 'user', firstname: 'Zoé', lastname: 'Roy', phone: '4185550100' }
  init()
  // Plays the other tab: the record changes while the open form still holds the old values.
  Object.assign(vimo.datas.user, { firstname: 'Zoë', lastname: 'Roi', phone: '4185550199' })
  field('account.lastname').value = 'Leroy'
  document.querySelector('form')!.requestSubmit()
  // The first name and the phone were left alone here, so the newer record wins; Leroy was typed
  // here and wins over Roi.
  const account = expect.objectContaining({ firstname: 'Zoë', lastname: 'Leroy', phone: '1(418) 555-0199' })
  await comes(() => expect(vi.mocked(vimo._emit)).toHaveBeenCalledWith(expect.objectContaining({ datas: { account } })))
})

test('a number that was kept with an extension stays as it is, and keeps nobody from saving', async () => {
  openPage()
  Object.assign(vimo, { Date: { get: () => new Date() }, blockUI: vi.fn(), unblockUI: vi.fn() })
  vimo.datas.user = { id: 'c', type: 'user', firstname: 'Zoé', lastname: 'Roy', phone_work: '514 555-0101 poste 22' }
  init()
  document.querySelector('form')!.requestSubmit()
  // The number is written in the common form, and "poste 22" becomes x22 instead of being refused.
  const account = expect.objectContaining({ phone_work: '1(514) 555-0101 x22' })
  await comes(() => expect(vi.mocked(vimo._emit)).toHaveBeenCalledWith(expect.objectContaining({ datas: { account } })))
})

test('who opens his details again while they are being saved can go on typing', async () => {
  openPage()
  Object.assign(vimo, { Date: { get: () => new Date() }, blockUI: vi.fn(), unblockUI: vi.fn() })
  Object.assign(vimo.layout, { nav: { _do() {} } })
  vimo.datas.user = { id: 'c', type: 'user', firstname: 'Zoé', lastname: 'Roy', phone: '4185550100' }
  init()
  document.querySelector('form')!.requestSubmit()
  await comes(() => expect(vimo._emit).toHaveBeenCalledOnce())
  // The form is opened anew before the first save is answered, so that answer belongs to a form
  // that has been replaced.
  init()
  const answer = vi.mocked(vimo._emit).mock.calls[0]![0].cback as (answer: object) => void
  answer({ fields: { firstname: 'Zoë' } })
  await comes(() => expect(vimo.datas.user!.firstname).toBe('Zoë'))
  // An empty display means that the late answer hasn't hidden the new form.
  expect(document.querySelector('form')!.style.display).toBe('')
})
