import { $ } from '../../core/dom'
import { type Late, later } from '../../core/late'
import { getWindowSize } from '../../core/layout'
import { wayBack } from '../../core/redirect'
import { routed } from '../../core/routed'
import { closeOnBack } from '../../core/ui/back'
import { fadeOut } from '../../core/ui/motion'
import { homeRoute } from '../../core/ui/nav'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { dishes, menu } from '../products/pieces'
import { _categoriesFCTS } from './status'

const frame = (): JQuery => $('#site-wrapper')
export const isMenuOpen = (): boolean => frame().hasClass('show-nav')
/** How far the page was scrolled when the slide-in menu opened. */
let scrolled = 0
/** What unfolds in the open menu makes it longer, and the page with it. */
const follower = new ResizeObserver(() => categories.setHeight())

function onTrigger(event: JQuery.TriggeredEvent): void {
  event.preventDefault()
  const { categories } = vimo.modules
  if (!vimo.datas.cart.branch) return categories.showHideNav('hide')
  if ($(event.currentTarget).closest('#systemMessages').length && getWindowSize() !== 'xs') {
    vimo.log('I', 'System message on md screen and up, returning false.')
    return
  }
  categories.showHideNav()
}

const categories = {
  /** The rule that the ordering server judges categories by. */
  _fcts: _categoriesFCTS,

  routeEvent: routed<'categories'>({
    get(datas) {
      vimo.modules.categories.render({ datas })
    },
    adminUpdate(datas) {
      if (Object.hasOwn(vimo.datas.categories, datas.clientid)) vimo.modules.categories._update(datas)
    },
  }),

  /** The branch whose menu a branch uses. */
  _branch(branch: string): string {
    return vimo.modules.branchs.getCentralMenuBranch(branch)
  },

  /** Takes the category navigation off the page. */
  hide(): void {
    categories.showHideNav('hide')
    $('.vimoCategoriesWrapper').empty().hide()
    $('#site-menu').empty()
    $('body').attr('data-categories-toggle', 'hidden')
  },

  /** Goes back past the merchant's own start page; false when it has done so. */
  _back(): boolean {
    const home = homeRoute()
    const pages = (vimo._pagesHistory ?? []).map(({ data }) => data)
    const start = home ? pages.lastIndexOf(`/${home}`) : -1
    if (start < 3) return true
    // The page before the start page has only led to it.
    history.go(-wayBack(start - 1).length)
    return false
  },

  jPanel: {
    /** The buttons that open and close the category navigation. */
    set(): void {
      $('.menu-trigger').off('click.menu').on('click.menu', onTrigger)
    },
  },

  /** Opens or closes the slide-in menu; without a word it does the one that is due. */
  showHideNav(what?: 'show' | 'hide'): void {
    const isOpen = isMenuOpen()
    const show = what ? what === 'show' : !isOpen
    if (show !== isOpen) {
      const here = scrollY
      frame().toggleClass('show-nav', show).removeAttr('style')
      $('.menu-trigger').attr('aria-expanded', String(show))
      // The menu begins at its top. Behind it, the customer finds the page as he has left it.
      scrollTo({ top: show ? 0 : scrolled, behavior: 'instant' })
      scrolled = here
      follower.disconnect()
      if (show) for (const menu of $('#site-menu').toArray()) follower.observe(menu)
      if (show) closeOnBack({ isOpen: isMenuOpen, close: () => categories.showHideNav('hide') })
    }
    categories.setHeight()
  },

  /** Fits the page to the open slide-in menu. */
  setHeight(): void {
    if (!isMenuOpen()) return
    const [top = 0, end = 0] = [
      frame()[0]?.getBoundingClientRect().top,
      $('#site-menu')[0]?.getBoundingClientRect().bottom,
    ]
    frame().css({ height: Math.max(innerHeight, end - top), overflow: 'hidden' })
  },

  /** Fades out the background of a category. */
  removeBGImage(cback?: () => void): void {
    const holder = $('.bgOverrideContainer')
    const done = (): void => {
      // Empty, so that a picture that is still on its way has no place left.
      holder.css('opacity', 0).hide().removeAttr('data-fading').empty()
      cback?.()
    }
    if (!$('body').hasClass('bgOverride')) return done()
    until(
      () => !holder.attr('data-fading'),
      { every: 100 },
      () => {
        $('body').removeClass('bgOverride')
        holder.attr('data-fading', 'true')
        void fadeOut(holder, 300).then(done)
      },
    )
  },
}

const changes = (): Promise<unknown> => import('./changes')
const pages = {
  load: dishes,
  page: () => import('./page'),
  _compare: changes,
  _fillPages: () => import('./ownPages'),
  _update: changes,
}
vimo.modules.categories = later(categories, pages, menu)

declare module '../../core/vimo' {
  /** What joins with the pages of the menu. */
  interface CategoriesModules {}
  interface Modules {
    categories: typeof categories & Late<CategoriesModules>
  }
}
