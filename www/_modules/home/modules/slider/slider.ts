/*
 * Shows the merchant's slides, scaled to the width of their place, and turns them by timer or by
 * click. init waits a moment, checks the route and then calls render or hide; render builds the
 * markup and hands it to run, which returns the function that stops the motion. That function is
 * kept in the module-wide stop, so that a new render or a hide can end the previous run. A change
 * of language goes through init again.
 */
import '../../../../styles/slider.scss'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { attributes, icon } from '../../../../core/markup'
import { isOn } from '../../../../core/rules/flags'
import { isCalm, play, slideDown } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import type { SliderOptions } from '../../protocol'
import { classOf, motionOf, sizeIn } from './fcts'

/** Milliseconds after which a new page is looked at: whoever goes on at once sees no slider come and go. */
const calm = 1000

const place = (): JQuery => $('.homePageSlider')
const options = (): SliderOptions => vimo.datas.options.design?.homePage?.slider ?? {}
/**
 * Ends the current run; does nothing until the first render.
 */
let stop = (): void => {}

const slider = {
  _chkTmr: undefined as ReturnType<typeof setTimeout> | undefined,

  /** Shows the slider on the merchant's own start page, and hides it on all others. */
  init(): void {
    // A second call within the delay replaces the first, so only the latest one decides.
    clearTimeout(slider._chkTmr)
    const { enabled, configs } = options()
    // Without a design width nothing is shown, although sizeIn would have a default for it.
    if (!isOn(enabled) || !configs?.size?.width) return hide()
    slider._chkTmr = setTimeout(() => {
      const { home } = vimo.modules
      const route = home.redirect(true)
      // The route is asked for after the delay, so it is compared with the page on which the
      // customer is by then.
      if (route && location.hash === `#!/${route}`) home.slider.render()
      else hide()
    }, calm)
  },

  /** Builds the slider and sets it in motion. */
  render(): void {
    const { configs = {} } = options()
    const slides = configs.slides?.[vimo.cfg.language]
    if (!slides?.length) return hide()
    // Must come before the new markup: the old timer renews itself with each slide and would go on
    // turning slides that are gone.
    stop()
    // Made visible first, because the slides are scaled to its measured width: a place of 500
    // pixels shows slides of 1000 by 400 as 500 by 200.
    const holder = place().removeClass('hidden').show()
    const { ratio, width, height } = sizeIn(holder.width() ?? 0, configs.size)
    // classOf drops spaces and other special characters, so a name of several words gives one
    // class.
    const image = ({ name, bgImage }: { name?: string; bgImage: string }): string =>
      `<div class="slide ${classOf(name)}"><img${attributes({ src: vimo.modules.products.getImageUrl(bgImage), width, height })} alt="" data-fixed></div>`
    const control = (name: string): string =>
      `<button type="button" class="btn slider_${name}" data-step="${name}" vimo-lang-title="home.slider.${name}">${icon(name === 'next' ? 'chevron-right' : 'chevron-left')}</button>`
    vimo.layout.outContent(
      holder,
      /* html */ `
<div class="homePageSliderContainer" style="width: ${width}px; height: ${height}px">
  ${slides.map(image).join('')}
  ${isOn(configs.controls) ? control('previous') + control('next') : ''}
  ${isOn(configs.pager) ? `<div class="sliderPager">${slides.map((_, index) => `<button type="button" data-slide="${index}" aria-label="${index + 1}"></button>`).join('')}</div>` : ''}
  ${isOn(configs.progressLine) ? '<div class="sliderProgress"></div>' : ''}
</div>`,
    )
    holder.attr({ 'data-ratio': ratio, 'data-rendered': 'true' })
    stop = run(holder.find('.homePageSliderContainer'), configs)
    void slideDown(holder)
  },
}

function hide(): void {
  // A place that is already hidden has been stopped and emptied, or was never filled.
  const shown = place().not('.hidden')
  if (!shown.length) return
  stop()
  shown.addClass('hidden').hide().empty()
}

/** Sets the slides in motion. Returns what ends it. */
function run(container: JQuery, configs: NonNullable<SliderOptions['configs']>): () => void {
  const { isFading, speed, timeout } = motionOf(configs)
  const slides = container.find('.slide')
  const dots = container.find('.sliderPager button')
  const line = container.find('.sliderProgress')
  let current = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let progress: Animation | undefined

  // Stops the timer and the progress line together; serves both as the pause under the mouse and
  // as the end of the run.
  const rest = (): void => {
    clearTimeout(timer)
    progress?.cancel()
  }
  // Begins a full wait anew, also after a pause: what had passed before doesn't count.
  const wait = (): void => {
    rest()
    // Who wants little motion turns the slides himself.
    if (slides.length < 2 || isCalm()) return
    // The transition starts at the same moment as this wait, so its time is added: with the
    // defaults a slide changes every 2000 + 2000 = 4000 ms.
    timer = setTimeout(() => show(current + 1), timeout + speed)
    progress = line[0]?.animate?.([{ width: 0 }, { width: '100%' }], timeout + speed)
  }
  // Takes an index one beyond either end. Of three slides, 3 becomes (3 + 3) % 3 = 0, and -1
  // becomes (-1 + 3) % 3 = 2.
  const show = (index: number): void => {
    const before = slides.eq(current)
    // Judged before the index wraps, so going on from the last slide to the first still counts as
    // forwards.
    const isBack = index < current
    current = (index + slides.length) % slides.length
    const next = slides.eq(current)
    slides.removeClass('isCurrent isLeaving')
    next.addClass('isCurrent')
    dots.attr('aria-current', null).eq(current).attr('aria-current', 'true')
    // The same slide comes up at the start, with a single slide, or on a click on its own dot:
    // nothing moves then, but the wait begins again.
    if (!next.is(before)) {
      before.addClass('isLeaving')
      const side = isBack ? '-100%' : '100%'
      void play(next, [isFading ? { opacity: 0 } : { transform: `translateX(${side})` }, {}], speed)
    }
    wait()
  }

  container.on('click', '[data-step], [data-slide]', ({ currentTarget }) => {
    const { slide, step } = currentTarget.dataset
    // A pager button carries data-slide, an arrow only data-step; both end up in show, which also
    // restarts the timer.
    show(slide === undefined ? current + (step === 'next' ? 1 : -1) : Number(slide))
  })
  if (isOn(configs.pauseOnHover)) container.on('mouseenter', rest).on('mouseleave', wait)
  // Marks the first slide and its dot, and starts the timer.
  show(0)
  return rest
}

join(vimo.modules.home, { slider })
vimo.functions.language.onChange(() => vimo.modules.home.slider.init())

declare module '../../../../core/vimo' {
  interface HomeModules {
    slider: typeof slider
  }
}
