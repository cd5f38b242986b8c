import { $ } from '../../../../core/dom'
import { atHand } from '../../../../core/late'
import '../../../../core/forms/input'
import { hasAccount, onCustomerLeaves } from '../../../../core/customer'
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

/** Keeps the ways on closed until the guest has said who he is and, where he fills in an address, where he is. */
export function gate(): void {
  const status = atHand(vimo.forms.status)
  const page = $('#selectAddressPage')
  const needed = page.find('[required]').filter((_, field) => field.getClientRects().length > 0)
  const email = fieldOf('email')
  const wrong = needed.toArray().filter((field) => !status.check(field))
  const isBlocked = wrong.length > 0 || (!!email.val() && !status.check(email))
  page.find(ways).prop('disabled', isBlocked).toggleClass('disabled', isBlocked)
  if (isBlocked) return
  if (!isChosen(vimo.datas.cart.duetime)) vimo.modules.home.selectDuetime()
  setGuestInfos()
  vimo.modules.cart.save()
  clearTimeout(timer)
  timer = setTimeout(send, sendPause)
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
  page.on('input change', 'input, select', gate).on('change', '[name="signup.email"]', ({ target }) => {
    const field = $(target).val(String(target.value).toLowerCase())
    vimo.functions.emailCheck.check({ field }, (_, { result, dblookup }) => {
      // He has an account: with it he needn't fill in anything.
      if (result === 'valid' && dblookup !== 'not_found') {
        vimo.scrollTo('.guestBasicInfosWrapper', 300)
        vimo.modules.signin.existingUserSigninModal('.guestBasicInfosFields')
      }
      gate()
    })
  })
  gate()
  // Whoever goes on at once is known to the server all the same.
  return () => timer !== undefined && send()
}
