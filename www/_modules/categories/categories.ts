import { $ } from '../../core/dom'
import { fadeOut } from '../../core/ui/motion'
import { homeRoute } from '../../core/ui/nav'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import type { CategoryList, CategoryView } from './protocol'
import { _categoriesFCTS } from './status'

const frame = (): JQuery => $('#site-wrapper')

function onTrigger(event: JQuery.TriggeredEvent): void {
  event.preventDefault()
  const { categories } = vimo.modules
  if (!vimo.datas.cart.branch) return categories.showHideNav('hide')
  if ($(event.currentTarget).closest('#systemMessages').length && outerWidth > 768) {
    vimo.log('I', 'System message on md screen and up, returning false.')
    return
  }
  categories.showHideNav()
}

const categories = {
  /** The rule that the ordering server judges categories by. */
  _fcts: _categoriesFCTS,

  /** The branch whose menu a branch uses. */
  _branch(branch: string): string {
    return vimo.modules.branchs.getCentralMenuBranch(branch)
  },

  /** Takes the category navigation off the page. */
  hide(): void {
    vimo.modules.categories.showHideNav('hide')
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
    history.go(start - pages.length - 1)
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
    const show = what ? what === 'show' : !frame().hasClass('show-nav')
    if (show) frame().addClass('show-nav')
    else if (frame().hasClass('show-nav')) frame().removeClass('show-nav').removeAttr('style')
    vimo.modules.categories.setHeight()
  },

  /** Fits the page to the open slide-in menu. */
  setHeight(): void {
    if (!frame().hasClass('show-nav')) return
    frame().css({ height: Math.max(innerHeight, $('.site-menu-inner').height() ?? 0), overflow: 'hidden' })
  },

  /** Fades out the background of a category. */
  removeBGImage(cback?: () => void): void {
    const holder = $('.bgOverrideContainer')
    const done = (): void => {
      holder.css('opacity', 0).hide().removeAttr('data-fading')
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

vimo.modules.categories = categories

declare module '../../core/vimo' {
  /** What joins with the pages of the menu. */
  interface CategoriesModules {
    /** Makes sure that the categories of the chosen branch are there or on their way, and shows them. */
    load?(): void
    /** Fetches the categories of a menu branch. */
    get?(menu: string): void
    /** Takes the categories that the server or a catalogue file gives. */
    render?(message: { datas: CategoryList }): void
    /** The page of a category that has others under it. */
    subcategory?(id: string): void
    /** The categories of the chosen branch, in their order, ready to be shown; those under `parent` alone if it is given. */
    _formatCatsArray?(parent?: string): CategoryView[]
    /** The page of all categories. */
    page?(): void
  }
  interface Modules {
    categories: typeof categories & CategoriesModules
  }
}
