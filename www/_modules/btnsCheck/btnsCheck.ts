import { setContext } from '../../core/context'
import { hasAccount } from '../../core/customer'
import { $ } from '../../core/dom'
import { atHand, isLate, join } from '../../core/late'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { productAt } from '../products/status'
import { type GateFacts, judgeOrder, needsCustomer, needsSignin, type Verdict } from './fcts'
import { notices } from './notices'

// The order gate: may this order go on, and if not, why? `fcts.ts` has its tests, `reasons.ts` tells the customer.

/** What the gate looks at, from the records of the page. */
function gateFacts(debug: boolean): GateFacts {
  const { cfg, datas, modules } = vimo
  const { cart, options, user } = datas
  return {
    cart,
    branch: datas.branchs[cart.branch ?? ''],
    status: modules.branchs._fcts.checkStatus._init({ branch: cart.branch }) || undefined,
    options,
    isShop: cfg.site.mode === 'retail',
    isAnonymous: isOn(cfg.kiosk?.login?.anonymous?.enabled),
    customer: user,
    route: location.hash,
    isConnected: vimo.socketStatus === 'Connected' && !vimo.vars.isBehind,
    drift: vimo.system.adrift._diff,
    isSending: Boolean(datas.sendingOrder),
    hasOrdered: ['submitOrder', 'retryPayment'].includes(datas.myorder?.action ?? ''),
    isPayingAgain: $('#reProcessPayment form').length > 0,
    product: productAt,
    isEmailValid: () => modules.checkout.checkEmailForAmount(),
    isQuoteAgreed: () => isLate(modules.cart.catering) || atHand(modules.cart.catering).verdict().confirm,
    isPaymentReady: () => isLate(modules.checkout.validate) || atHand(modules.checkout.validate).all(debug),
    phone: () => modules.account.checkPhone() || undefined,
  }
}

/** A link, or a merchant who has changed his mind, may have left the order with a branch that isn't open to the customer's account. */
function leaveClosedBranch(): void {
  const { branchs, cart, sendingOrder } = vimo.datas
  const { branch } = cart
  if (!branch || sendingOrder || !hasAccount() || !Object.hasOwn(branchs, branch)) return
  if (vimo.modules.branchs._fcts.userCanView(branch)) return
  // The time was one of that branch.
  setContext({ branch: null, duetime: 'asap', previousBranch: branch })
}

/** The order gate, which also gives the codes of what stands in the way. */
function btnsCheck(debug: boolean, givesCodes: true): string[]
/** The order gate: decides whether the customer may go on towards the checkout, and enables or blocks the order buttons. */
function btnsCheck(debug?: boolean): void
function btnsCheck(debug = false, givesCodes = false): string[] | undefined {
  const { datas, modules } = vimo
  modules.signin.checkGuestRequirements()
  leaveClosedBranch()
  const { branch, mode } = datas.cart
  if (!branch || !mode) {
    vimo.log('I', `btnsCheck branch:${branch}, mode:${mode} hiding categories + burger`)
    modules.categories.hide()
  }
  $('.branchIsClosed, .whyNoSend .offLine, #fullCart .offLine').hide()
  modules.downtime.check()
  const facts = gateFacts(debug)
  modules.branchs.updateSelectedBranchInfos()

  const verdicts = judgeOrder(facts)
  for (const { code, stands } of verdicts) notices[code]?.(stands)
  const blocking = verdicts.filter(({ stands }) => stands)
  const codes = blocking.map(({ code }) => code)
  const inCart = blocking.filter((reason) => reason.inCart).length
  if (debug) logVerdicts(verdicts, codes, inCart)

  modules.cart.nextStep?.bind(inCart)
  $('.cartFooter .nextStepBtn').toggleClass('hidden', datas.cart.mode === 'Catering')
  // Before the customer has given a name, the buttons still lead back to the cart, where the reasons stand.
  const leadsBack = inCart > 0 && needsCustomer(facts) && !datas.cart.guestInfos
  if (leadsBack && (facts.route === '#!/cart' || needsSignin(facts)))
    // Nothing leads on from the checkout: its button sends the order.
    block(facts.route === '#!/checkout' ? '.nextStepBtn, .vimocanblock' : '.nextStepBtn')
  else if (codes.length && !leadsBack) {
    // On pages that don't list the reasons, the way on leads to one that does.
    const isToldHere = pagesWithReasons.includes(facts.route)
    block(isToldHere ? '.vimocanblock' : '.vimocanblock:not(.nextStepBtn, .goToCheckout)')
    $('.nextStepBtn').toggleClass('leadsToReasons', !isToldHere)
  } else unblock()
  if (codes.length && (!leadsBack || facts.route === '#!/cart' || needsSignin(facts)))
    if (pagesWithReasons.includes(location.hash) && !modules.cart.isEmpty()) telling.reasons?.(codes)
  return givesCodes ? codes : undefined
}

/** What tells the customer why his order can't go on: it comes with the pages where he can do something about it. */
export const telling: { reasons?: (codes: string[]) => void } = {}

/** The pages that list the reasons. */
const pagesWithReasons = ['#!/cart', '#!/checkout']

function block(buttons: string): void {
  $(buttons).addClass('disabled').attr('disabled', 'disabled')
}

function unblock(): void {
  $('.whyCartBlocked, .lastMinuteCheckoutErrors[data-judged="true"]').hide()
  // An order that is being sent keeps its button blocked, and one that was stopped for a moment.
  $('.vimocanblock').not('[data-process="init"], [data-held]').removeClass('disabled').prop('disabled', false)
}

function logVerdicts(verdicts: Verdict[], codes: string[], inCart: number): void {
  for (const [row, { code, stands }] of verdicts.entries())
    vimo.log('L', `${row + 1}${stands ? ' **********PROBLEM********** ' : ' --- '}${code}`)
  vimo.log('L', `-- TOTAL CONDITIONS (general): ${verdicts.length - codes.length}/${verdicts.length} --`)
  vimo.log('L', `-- TOTAL CONDITIONS (toCartOnly): ${inCart} --`)
  if (codes.length) vimo.log('L', ['ERRORS SUMMARY:', ...codes.map((code) => `---> ${code}`)].join('\n'))
}

join(vimo.functions, { btnsCheck })

declare module '../../core/vimo' {
  interface Functions {
    btnsCheck: typeof btnsCheck
  }
}
