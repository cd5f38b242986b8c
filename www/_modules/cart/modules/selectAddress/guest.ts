import { $ } from '../../../../core/dom'
import '../../../../core/forms/input'
import { forVisitor, hasAccount, onCustomerLeaves } from '../../../../core/customer'
import { isAcceptable } from '../../../../core/forms/status'
import { request } from '../../../../core/request'
import { isChosen } from '../../../../core/rules/chosen'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'

const names = ['firstname', 'lastname', 'phone', 'email'] as const
type Infos = Partial<Record<(typeof names)[number], string>>

const fieldOf = (name: string): JQuery<HTMLInputElement> =>
  $<HTMLInputElement>(`#selectAddressPage [name="signup.${name}"]`)

/** Keeps what a guest has entered of himself. An empty field leaves what was there before. */
export function setGuestInfos(): void {
  const { cart } = vimo.datas
  // Whoever has signed in meanwhile is no guest.
  if (hasAccount()) return
  const former = cart.guestInfos?.signup ?? {}
  const infos = Object.fromEntries(
    names.map((name) => [name, String(fieldOf(name).val() ?? '').trim() || former[name] || '']),
  )
  cart.guestInfos = { ...cart.guestInfos, signup: { ...former, ...infos } }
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
  const infos: Infos | undefined = vimo.datas.cart.guestInfos?.signup
  const text = JSON.stringify(infos)
  if (!infos || text === sent) return
  sent = text
  request('signup/updateGuestInfos', infos)
}

/** What the guest needs his details for. */
const ways = '.branchSelect, .saveAddress, .currentSelectedBranch .btn'

/** The fields that keep him here: who he is and, where he fills in an address, where he is. */
function missing(): HTMLElement[] {
  const fields = $('#selectAddressPage').find('[required]').add(fieldOf('email')).toArray()
  return fields.filter((field) => field.getClientRects().length > 0 && !isFine(field))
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

/** Whoever tries to go on too early sees what is missing, and is led there. */
function holdBack(event: Event): void {
  const [first, ...others] = (event.target as Element).closest(ways) ? missing() : []
  if (!first) return
  event.preventDefault()
  event.stopPropagation()
  for (const field of [first, ...others]) vimo.forms.status.check(field)
  first.focus({ preventScroll: true })
  vimo.scrollTo(first, 300, { ifNotVisible: true, offset: -2.5 * ($('#mainNav').outerHeight() ?? 0) })
}

/** Fills in what is known of the guest, and follows what he enters. */
export function bindGuest(page: JQuery): () => void {
  const { cart, options, user } = vimo.datas
  for (const name of names) {
    const known = cart.guestInfos?.signup?.[name] ?? user?.[name]
    fieldOf(name).val(typeof known === 'string' ? known : '')
  }
  fieldOf('email').prop('required', isOn(options.menu?.guestCheckout?.emailMandatory))
  vimo.modules.cart.nextStep.bind(0)
  // Before anybody else hears of the tap.
  page[0]!.addEventListener('click', holdBack, true)
  // A field that goes with its page reports a change once more: by then its guest may have left.
  const take = forVisitor(gate)
  page
    .on('input change', 'input, select', ({ target }) => {
      if (target.dataset.inputStatus === 'error') vimo.forms.status.check(target)
      take()
    })
    // What is wrong or missing shows once he has left it.
    .on('focusout', '[required], [name="signup.email"]', ({ target }) => {
      if (!isFine(target)) vimo.forms.status.check(target)
    })
    .on('change', '[name="signup.email"]', ({ target }) => {
      const field = $(target).val(String(target.value).toLowerCase())
      vimo.functions.emailCheck.check({ field }, (_, { result, dblookup }) => {
        // He has an account: with it he needn't fill in anything.
        if (result === 'valid' && dblookup !== 'not_found') {
          vimo.scrollTo('.guestBasicInfosWrapper', 300)
          vimo.modules.signin.existingUserSigninModal('.guestBasicInfosFields')
        }
        take()
      })
    })
  gate()
  // What the guest has typed last still goes to the server when he leaves the page at once.
  return () => timer !== undefined && send()
}
