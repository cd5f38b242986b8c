import { $ } from '../../../../core/dom'
import '../../../../core/forms/input'
import { forVisitor, hasAccount, onCustomerLeaves } from '../../../../core/customer'
import { isAcceptable, isLookedAt, objection } from '../../../../core/forms/status'
import { textOf } from '../../../../core/markup'
import { oncePressed } from '../../../../core/page/press'
import { request } from '../../../../core/request'
import { isChosen } from '../../../../core/rules/chosen'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { detailsOf, type GuestDetails } from '../../../signin/details'
import { isBeingLetIn } from '../../../signin/underWay'

const names = ['firstname', 'lastname', 'phone', 'email'] as const

const fieldOf = (name: string): JQuery<HTMLInputElement> =>
  $<HTMLInputElement>(`#selectAddressPage [name="signup.${name}"]`)

const typed = (name: string): string => String(fieldOf(name).val() ?? '').trim()

/** The e-mail address that the page began with: it was checked before. */
let known = ''
/** The e-mail address has been checked: until then it may be that of somebody with an account. */
const isEmailSettled = (): boolean => ['', known].includes(typed('email')) || isLookedAt(fieldOf('email'))

/**
 * Keeps what a guest has entered of himself, and nothing that he has taken back. The order's confirmation goes to his address: until
 * nobody has anything against it, he has none.
 */
export function setGuestInfos(): void {
  const { cart } = vimo.datas
  // Whoever has signed in meanwhile is no guest.
  if (hasAccount()) return
  const former = cart.guestInfos?.signup ?? {}
  const isWritable = isEmailSettled() && isAcceptable(fieldOf('email'))
  const entered = (name: (typeof names)[number]): string => (name === 'email' && !isWritable ? '' : typed(name))
  // What the page doesn't ask for stays as it was.
  keep(Object.fromEntries(names.map((name) => [name, fieldOf(name).length ? entered(name) : (former[name] ?? '')])))
}

function keep(infos: GuestDetails): void {
  const { cart } = vimo.datas
  cart.guestInfos = { ...cart.guestInfos, signup: { ...cart.guestInfos?.signup, ...infos } }
  vimo.datas.user = { ...vimo.datas.user, ...infos, type: 'guest' }
}

/** Milliseconds after the last change of his details until the server hears of them. */
const sendPause = 1000
/** What the server knows of the guest. */
let sent = ''
let timer: ReturnType<typeof setTimeout> | undefined
onCustomerLeaves(() => {
  sent = ''
  clearTimeout(timer)
})

function send(): void {
  clearTimeout(timer)
  const infos: GuestDetails | undefined = vimo.datas.cart.guestInfos?.signup
  const text = JSON.stringify(infos)
  // By the time that this reaches the server, the session may be that of a customer with an account.
  if (!infos || text === sent || isBeingLetIn()) return
  sent = text
  request('signup/updateGuestInfos', infos)
}

/** The buttons that need the guest's details. */
const ways = '.branchSelect, .saveAddress, .currentSelectedBranch .btn'

/** The fields that keep him here: who he is and, where he fills in an address, where he is. */
function missing(): HTMLElement[] {
  const fields = $('#selectAddressPage').find('[required]').add(fieldOf('email')).toArray()
  return fields.filter((field) => field.getClientRects().length > 0 && !isFine(field))
}

/** Says on a field what is wrong with it. */
function judge(field: HTMLElement): void {
  const { status } = vimo.forms
  if (isFine(field) && !$(field).val()) return status.clear(field)
  // What the server has said of it stands, with the way to try again.
  if (objection(field)) return vimo.functions.emailCheck.check({ field })
  status.check(field)
  if (isAcceptable(field)) return
  const isEmpty = !String($(field).val() ?? '').trim()
  const fault = isEmpty ? 'required' : $(field).attr('mask') === 'phone' && 'phone'
  if (fault) status.set(field, 'error', textOf(`forms.errors.${fault}`))
}

/** A field that isn't required may stay empty. */
const isFine = (field: HTMLElement): boolean => isAcceptable(field) || (!$(field).prop('required') && !$(field).val())

/** Takes what the guest has said of himself once nothing is missing. */
export function gate(): void {
  if (missing().length) return
  if (!isChosen(vimo.datas.cart.duetime)) vimo.modules.home.selectDuetime()
  setGuestInfos()
  vimo.modules.cart.save()
  clearTimeout(timer)
  timer = setTimeout(send, sendPause)
}

/** The button with which he wants to go on while his e-mail address is being checked. */
let wanted: HTMLElement | undefined

/** Has the e-mail address checked. A button that was tapped meanwhile then does its work, if nothing is wrong. */
function checkEmail(take: () => void): void {
  const field = fieldOf('email')
  const email = typed('email')
  vimo.functions.emailCheck.check({ field }, (_, { result, dblookup, mgres }) => {
    const way = wanted
    wanted = undefined
    if (!field[0]!.isConnected) {
      // He has left the page by a link that doesn't wait.
      if (result === 'valid' && dblookup === 'not_found' && !hasAccount()) keep({ email })
      return send()
    }
    take()
    if (result === 'valid' && dblookup !== 'not_found') {
      // He has an account: with it he needn't fill in anything.
      vimo.scrollTo('.guestBasicInfosWrapper', 300)
      vimo.modules.signin.existingUserSigninModal('.guestBasicInfosFields')
    } else if (!mgres?.did_you_mean) way?.click()
  })
}

/** Whoever tries to go on too early sees what is missing, and is led there. */
const holdBack =
  (take: () => void) =>
  (event: Event): void => {
    const way = (event.target as Element).closest<HTMLElement>(ways)
    const [first, ...others] = way ? missing() : []
    if (!way) return
    // An e-mail address that the server couldn't look at in time counts from here on.
    if (!first && isEmailSettled()) return take()
    event.preventDefault()
    event.stopPropagation()
    if (!first) {
      wanted = way
      return checkEmail(take)
    }
    for (const field of [first, ...others]) judge(field)
    first.focus({ preventScroll: true })
    vimo.scrollTo(first, 300, { ifNotVisible: true, offset: -2.5 * ($('#mainNav').outerHeight() ?? 0) })
  }

/** Fills in what is known of the guest, and follows what he enters. */
export function bindGuest(page: JQuery): () => void {
  const { cart, options, user } = vimo.datas
  const told = detailsOf(user ?? {})
  for (const name of names) fieldOf(name).val(cart.guestInfos?.signup?.[name] ?? told[name] ?? '')
  known = typed('email')
  wanted = undefined
  fieldOf('email').prop('required', isOn(options.menu?.guestCheckout?.emailMandatory))
  vimo.modules.cart.nextStep.bind(0)
  // A field that goes with its page reports a change once more: by then its guest may have left.
  const take = forVisitor(gate)
  // Captured, to run before the buttons' own listeners.
  page[0]!.addEventListener('click', holdBack(take), true)
  page
    .on('input change', 'input, select', ({ target }) => {
      if (target.dataset.inputStatus === 'error') judge(target)
      take()
    })
    // What is wrong or missing shows once he has left it.
    .on('focusout', '[required], [name="signup.email"]', ({ target }) =>
      oncePressed(() => {
        if (!isFine(target)) judge(target)
      }),
    )
    .on('change', '[name="signup.email"]', ({ target }) => {
      target.value = target.value.trim().toLowerCase()
      if (target.value) checkEmail(take)
    })
  gate()
  // What the guest has typed last still goes to the server when he leaves the page at once.
  return () => timer !== undefined && send()
}
