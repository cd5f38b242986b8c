import { $ } from '../../core/dom'
import { play } from '../../core/ui/motion'
import { vimo } from '../../core/vimo'
import { afterFrame } from '../../core/wait'

/** Shows how far the customer is: on a page, or at the parts of an address. */
export function showStep(bar: JQuery, [page = '', section]: string[]): void {
  const step = page === 'signup' ? 'signin' : page === 'cart' && section === 'selectAddress' ? 'address' : page
  markSteps(bar, page, step)
  latest = step
  // Measured after the frame: to do so now would have the browser lay the page out twice.
  afterFrame(() => latest === step && draw(bar))
  for (const place of bar.find('.checkoutStep')) sizes.observe(place)
}

/** The last step that was shown. */
let latest = ''
const draw = (bar: JQuery): void => void (bar[0]!.getClientRects().length && drawTrack(bar, latest))
/** The circles move when the window changes, when the side cart comes to stand beside them, and with the typeface. */
const sizes = new ResizeObserver(([{ target }]) => afterFrame(() => draw($(target.parentElement!))))

function markSteps(bar: JQuery, page: string, step: string): void {
  const { cart, user } = vimo.datas
  const completed: Record<string, boolean> = {
    // A guest who has said who he is may get his id later.
    signin: Boolean(user?.id || cart.guestInfos?.signup?.firstname),
    address: Boolean(cart.branch && (cart.userAddress || (cart.mode && cart.mode !== 'Delivery'))),
    complements: ['checkout', 'process', 'processing'].includes(page),
    checkout: ['process', 'processing'].includes(page),
    process: page === 'processing',
  }
  bar.find('.current').removeClass('current')
  bar.find(`.checkout-step-${step}`).addClass('current')
  for (const [name, done] of Object.entries(completed))
    bar.find(`.checkout-step-${name}`).toggleClass('completed', done)
}

/** The green track grows from the first circle to that of the step. */
function drawTrack(bar: JQuery, step: string): void {
  const left = bar[0]!.getBoundingClientRect().left
  const centre = (name: string): number => {
    const circle = bar.find(`.checkout-step-${name} .stepCircle`)[0]!.getBoundingClientRect()
    return Math.round(circle.left + circle.width / 2 - left)
  }
  const start = centre('cart')
  bar.find('.progressTrack').css({ left: start, width: centre('process') - start })
  const target =
    step === 'cart'
      ? Math.round((centre('signin') - start) / 4)
      : centre(step === 'processing' ? 'process' : step) - start
  const green = bar.find('.progressBar')
  const current = Number(green.attr('data-current'))
  green.attr('data-current', target).css('width', target)
  if (current !== target) void play(green, [{ width: `${current}px` }, { width: `${target}px` }], 1000)
}
