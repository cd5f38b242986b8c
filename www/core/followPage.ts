import { $ } from './dom'
import { usePart } from './parts'
import { template } from './templates'
import { fadeIn, fadeOut } from './ui/motion'
import { clearPlace } from './ui/toasts'
import { vimo } from './vimo'

// What the page does on every screen while the customer moves about on it.

/** A lock in the page tells on request what secures the connection. */
function bindSecurityInfos(): void {
  $('#SecurityInfos .infosWrap')
    .popover({
      placement: 'bottom',
      html: true,
      sanitize: false,
      title: '<i class="fa fa-lock"></i> <span vimo-lang="system.sslinfo.label"></span>',
      content: () => template.system.sslinfos.body(),
    })
    .on('inserted.bs.popover', () => vimo.functions.language.parseLocales($('.popover')))
}

function onResize(): void {
  vimo.mobile.ui.hideStatusBar()
  if (vimo.cfg.mobile) vimo.layout.setContentHeight()
}

/** Somebody uses the page. */
function onUse(): void {
  const { hideStatusBar } = vimo.mobile.ui
  hideStatusBar()
  setTimeout(hideStatusBar, 500)
  vimo.modules.sessions.inactivityTimer.set()
  vimo.msgApi.send({ module: 'screensaver', action: 'hide' })
}

/** A script's own click is no touch of a customer. */
const onTouch = ({ isTrusted }: Event): void => void (isTrusted && onUse())

/** Milliseconds after which whoever goes on typing is heard again. */
const typingPause = 5000
let typedAt = Number.NEGATIVE_INFINITY

/** The keyboard on a kiosk's screen is its host's: no touch of it reaches the page, only what is typed. */
function onTyping({ timeStamp }: Event): void {
  if (timeStamp - typedAt < typingPause) return
  typedAt = timeStamp
  onUse()
}

/** The navigation bar gives way while the customer scrolls down; a button leads back to the top of a long page. */
function bindScroll(): void {
  const bar = $('#mainNav').css('transition', 'margin-top .5s')
  const toTop = $('#toTop').hide()
  let last = 0
  let barHidden = false
  let toTopShown = false
  const look = (): void => {
    const down = scrollY > last
    if (down && scrollY > 50 && !barHidden) {
      barHidden = true
      bar.css('margin-top', -50)
    } else if (!down && barHidden) {
      barHidden = false
      bar.css('margin-top', 0)
    }
    last = scrollY
    const far = scrollY > innerHeight / 3
    if (far !== toTopShown) (far ? fadeIn : fadeOut)(toTop)
    toTopShown = far
    clearTimeout(still)
    if (far) still = setTimeout(makeWay, 150)
  }
  // The page has come to rest: the button stays out of the way of others, and stays away where there is no room.
  const makeWay = (): void =>
    usePart(clearPlace, ({ putClear }) => {
      toTop.css('visibility', putClear(toTop[0]!, innerHeight / 2) ? '' : 'hidden')
    })
  let still: ReturnType<typeof setTimeout> | undefined
  addEventListener('scroll', look, { passive: true })
  toTop.on('click', (event) => {
    event.preventDefault()
    event.stopPropagation()
    vimo.scrollTop(600)
  })
}

/** Begins to follow what happens to the page, once it has started. */
export function followPage(): void {
  $(window).on('resize', onResize)
  bindSecurityInfos()
  for (const event of ['wheel', 'DOMMouseScroll', 'pointerdown'])
    document.addEventListener(event, vimo.MouseWheelHandler, { capture: true, passive: true })
  bindScroll()
  // A touch that scrolls ends in no click, and some parts of the page keep their clicks to themselves.
  for (const event of ['click', 'pointercancel']) document.addEventListener(event, onTouch, true)
  document.addEventListener('input', onTyping, true)
}
