import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { asTyped } from '../../core/functions/strings'
import { textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'

/** Markup with its texts, as plain text. */
function plain(markup: string): string {
  const element = $('<div>').html(markup)
  vimo.functions.language.parseLocales(element)
  return element.text()
}

/** What the browser shows: the page, then the chosen branch and the site. */
function documentTitle(text: string): string {
  const { cart, branchs } = vimo.datas
  const branch = cart.branch ? branchs[cart.branch]?.name : undefined
  const site = cart.branch && vimo.cfg.site.name !== branch ? vimo.cfg.site.name : undefined
  // The browser gives its title back without superfluous blanks.
  return [plain(text), asTyped(branch), asTyped(site)]
    .filter(Boolean)
    .join(' - ')
    .replace(/[ \t\r\n]+/g, ' ')
    .trim()
}

/** Shows the title that was set last. */
let coming: (() => void) | undefined

/** The page's title in the navigation bar and in the browser: markup, its parts separated by " - ". */
export const title = {
  set(text: string): void {
    // Whoever goes straight back to a page finds its title unchanged.
    coming = undefined
    // The same page may have another branch by now, or none.
    if (text === vimo.vars.title && document.title === documentTitle(text)) return
    const show = (): void => {
      if (coming !== show) return
      vimo.vars.title = text
      title.show()
      title.setDocTitle()
    }
    coming = show
    afterContent(() => setTimeout(show, 1))
  },

  /** Fills the navigation bar, which names the page before the section. */
  show(): void {
    const bar = $('.brand_and_title')
    bar.find('.brand').text(vimo.cfg.site.name)
    bar.find('.title').html(vimo.vars.title.split(' - ').reverse().join(' - '))
    bar.find('.hiddentitle').html(vimo.vars.title)
    vimo.functions.language.parseLocales(bar)
  },

  setDocTitle(): void {
    // The text of the title may not have come yet.
    document.title = documentTitle(vimo.vars.title) || vimo.cfg.site.name
    // What search engines say below the title.
    $('meta[name="description"]').attr('content', plain(textOf('system.description')))
    vimo.stats.track.page(document.title)
  },
}
