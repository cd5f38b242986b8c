import './editTemplate'
import { customerNames, forVisitor } from '../../../../core/customer'
import { firstContent } from '../../../../core/firstScreen'
import { dialog } from '../../../../core/page/dialog'
import type { MessageOf } from '../../../../core/protocol'
import type { CustomerRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { dayjs } from '../../../../core/time/dates'
import { vimo } from '../../../../core/vimo'
import { say, sendOnce, tellOtherTabs } from '../../charging'
import { mobileOf, numberOf } from '../../fcts'
import { receive } from '../../messages'
import { birthdateOf } from './fcts'
import { refusalOf } from './refusal'

interface EditOptions {
  /** The record lacks something: the customer is asked to look at it. */
  pleaseConfirm?: boolean
}

/** Milliseconds for which the customer reads that all is saved. */
const readingTime = 5000
const numbers = ['phone', 'mobile', 'phone_work'] as const

/** The customer's details as the form shows them. */
function details(): CustomerRecord & { country: string } {
  const user = vimo.datas.user ?? {}
  const code = (user.country ?? '').toUpperCase()
  const country = /^[A-Z]{2}$/.test(code) ? code : 'CA'
  const format = (number?: string): string => vimo.i18n.phones.format(country, number ?? '')
  return {
    ...user,
    ...customerNames(user),
    phone: format(numberOf(user.phone)),
    mobile: format(mobileOf(user)),
    phone_work: format(numberOf(user.phone_work)),
    birthdate: birthdateOf(user.birthdate),
    phonetype: user.phonetype === 'work' ? 'workPhone' : user.phonetype,
    country,
    sendconfmail: isOn(user.sendconfmail) ? '1' : '0',
  }
}

function view(options: EditOptions | null): object {
  const thisAccount = details()
  const { country } = thisAccount
  const countries = Object.values(vimo.datas.countries ?? {}).map(({ iso, nom }) => ({ iso, nom }))
  // Whoever lives elsewhere keeps his country, and the number that he has there.
  if (!countries.some(({ iso }) => iso === country)) countries.push({ iso: country, nom: country })
  return {
    options,
    countries,
    today: dayjs(vimo.Date.get()).format('YYYY-MM-DD'),
    thisAccount,
  }
}

let shown: JQuery | undefined

const open = dialog<[EditOptions | null]>({
  isReady: () => isFilled(vimo.datas.countries),
  markup: (options: EditOptions | null) => render('accountopt', () => template.account.accountopt(), view(options)),
  bind(element) {
    shown = element
    const before = details()
    const form = element.find<HTMLFormElement>('form')
    const field = (name: string): JQuery => form.find(`[name="account.${name}"]`)
    const hasNone = (): boolean => numbers.every((name) => !String(field(name).val()).trim())
    const followCountry = (): void => {
      form.find('[mask="phone"]').attr('data-country', String(field('country').val()))
      vimo.forms.bindFields.all(form)
    }
    field('country').on('change', followCountry)
    followCountry()
    form.on('input', '[mask="phone"]', () => element.find('.phoneReq').attr('hidden', ''))
    vimo.forms.onSubmit(form, {
      messages: Object.fromEntries(
        ['firstname', 'lastname'].map((name) => [
          `account.${name}`,
          { required: `account.${name}.errormessages.notEmpty` },
        ]),
      ),
      submit(_form, { account }) {
        const isMissing = hasNone()
        element.find('.phoneReq').attr('hidden', isMissing ? null : '')
        // What he has changed in another tab since, and not here, stays as it is there.
        const latest = details()
        const typed = Object.entries(account as CustomerRecord) as [keyof CustomerRecord, unknown][]
        const kept = typed.map(([name, value]) => [name, value === before[name] ? latest[name] : value])
        if (!isMissing) return void save(element, Object.fromEntries(kept))
        element.find('.phoneReq')[0]!.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
        field('phone')[0]!.focus({ preventScroll: true })
      },
    })
  },
  closed: () => (shown = undefined),
})

/** The default number is one that the customer has given. */
function reachableBy({ phonetype, ...typed }: Partial<CustomerRecord>): string | undefined {
  const types = { home: typed.phone, mobile: typed.mobile, workPhone: typed.phone_work }
  const given = Object.entries(types).filter(([, number]) => number)
  return (given.find(([type]) => type === phonetype) ?? given[0])?.[0]
}

/** The record follows once the server has kept it: what it refuses has never been anywhere but in the form. */
async function save(element: JQuery, typed: Partial<CustomerRecord>): Promise<void> {
  const account = { ...typed, phonetype: reachableBy(typed) }
  // Older records have the mobile number twice: the other one would come back.
  if (vimo.datas.user?.cellulaire !== undefined) account.cellulaire = String(typed.mobile ?? '')
  const place = element.find('.accountoptFormResult')
  const answer = await sendOnce(
    'account/editAccount',
    { account },
    { dialog: element, place, message: 'account.saving.label', unknown: 'account.saving.unknown' },
  )
  if (!answer) return
  if (!answer.fields)
    return say(
      place,
      'error',
      refusalOf((text) => `account.editAccount.${text}`, answer),
    )
  const name = `${account.lastname} ${account.firstname}`
  const fields = { ...account, name, ...answer.fields }
  editAccount({ module: 'account', action: 'editAccount', datas: { fields } }, element)
  tellOtherTabs()
}

/** The customer who was asked for what his record lacks: once is enough. */
let asked: string | undefined
export function init(options: EditOptions | null = null): void {
  if (!options?.pleaseConfirm) return open(options)
  const { id } = vimo.datas.user ?? {}
  // Each new connection names the customer anew.
  if (asked === id) return
  asked = id
  void firstContent.then(forVisitor(() => open(options)))
}

/** The customer's details have been changed, in this dialog. He may have closed it, and opened another one since. */
export function editAccount(message: MessageOf<'account'> & { action: 'editAccount' }, element = shown): void {
  receive(message)
  vimo.log('I', 'account.editAccount: saved')
  if (!element) return
  element.find('.updatedUserAccount').removeAttr('hidden')
  element.find('form, .pleaseConfirm, .saveAccount').hide()
  vimo.layout.outContent(element.find('.closeBtn'), '<span vimo-lang="system.close"></span>')
  setTimeout(() => element.modal('hide'), readingTime)
}
