import { $ } from '../../core/dom'
import { removeAccents } from '../../core/functions/outside'
import { decodeHtmlEntity } from '../../core/functions/strings'
import { icon, textOf } from '../../core/markup'
import type { ReplyOf } from '../../core/protocol'
import { request } from '../../core/request'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { currentMenu } from '../categories/view'
import { productAt } from './status'
import { whenCome } from './waiting'

type Results = ReplyOf<'products/search'>['results']

/** The search begins with so many characters, once no key has been pressed for so many milliseconds. */
const shortest = 3
const delay = 200
/** A server that hasn't answered after so many milliseconds won't. */
const patience = 15_000

const message = (path: string): string => `<p class="noitems" role="status">${path}</p>`
const search = {
  /** What the server has found; names are plain texts here. */
  results: (): string => /* html */ `
<ul id="searchResults" role="listbox" vimo-lang-title="products.list.options.search.results">
  {{#results}}
  <li role="none"><a role="option" id="searchResult{{row}}" aria-selected="false" href="#!/product/{{id}}" tabindex="-1">
    <span>{{before}}<mark>{{match}}</mark>{{after}}{{#category}} <small vimo-lang="vimo.datas.categories.{{menu}}.{{category}}.locales.%LANG%.name"></small>{{/category}}</span> <span class="price" vimo-lang-price="{{price}}"></span>
  </a></li>
  {{/results}}
</ul>`,
  waiting: (): string => message('...'),
  none: (): string => /* html */ `
${message(`${textOf('products.list.options.search.none')} <b>{{query}}</b>. ${textOf('products.list.options.search.hint')}`)}
<a class="btn btn-default" href="#!/categories">${icon('cutlery')} ${textOf('products.alerts.wholeMenu')}</a>`,
  failed: (): string => message(textOf('products.list.options.search.failed')),
}
addTemplates('products', { search })

/** Counts the searches: an answer to any but the last one comes too late. */
let latest = 0

/** Makes a search box work. The customer may have opened it and typed into it already. */
export function openSearch(box: JQuery): void {
  bind(box)
  box.find('button.search').attr('aria-expanded', String(box.hasClass('searchOpen')))
  const input = box.find('input')
  if (input.val()) input.trigger('input')
}

function bind(box: JQuery): void {
  const input = box.find<HTMLInputElement>('input').first()
  const button = box.find('button.search')
  if (!box.find('.searchMenu').length) box.append('<div class="searchMenu"></div>')
  const menu = box.find('.searchMenu')
  const controls = input.add(button)
  let timer: ReturnType<typeof setTimeout> | undefined

  const query = (): string => String(input.val() ?? '').trim()
  const show = (name: keyof typeof search, view?: object): void => {
    vimo.layout.outContent(
      menu.removeAttr('aria-busy'),
      render(`productsSearch_${name}`, () => template.products.search[name](), view),
    )
    input.attr('aria-expanded', String(name === 'results')).removeAttr('aria-activedescendant')
  }
  const clear = (): void => {
    latest++
    clearTimeout(timer)
    menu.empty().removeAttr('aria-busy')
    input.attr('aria-expanded', 'false').removeAttr('aria-activedescendant')
  }
  const ask = (q: string, done?: () => void): void => {
    const own = ++latest
    let isOver = false
    const end = (act: () => void): void => {
      if (isOver) return
      isOver = true
      done?.()
      if (own === latest) act()
    }
    const { branch, mode } = vimo.datas.cart
    setTimeout(end, patience, () => show('failed'))
    request('products/search', { q, mode, language: vimo.cfg.language, branch: branch ?? '' }, (reply) => {
      const found = reply?.results ?? []
      const showFound = (): void => {
        const results = viewOf(found, q)
        if (results.length) show('results', { results, menu: currentMenu() })
        else show('none', { query: q })
      }
      whenCome(namesakes(found), () => end(showFound), { limit: 2000 })
    })
  }
  /** The results of what has been typed so far. */
  const follow = (): void => {
    button.attr('data-onclick', 'doSearch')
    const q = query()
    if (q.length < shortest) return clear()
    latest++
    clearTimeout(timer)
    if (menu.is(':empty')) show('waiting')
    else menu.attr('aria-busy', 'true')
    timer = setTimeout(ask, delay, q)
  }
  /** Searches at once, however little has been typed. */
  const searchNow = (): void => {
    button.removeAttr('data-onclick')
    clearTimeout(timer)
    if (!query()) return clear()
    controls.prop('disabled', true)
    show('waiting')
    ask(query(), () => {
      controls.prop('disabled', false)
      input.trigger('focus')
    })
  }
  const toggle = (opens: boolean): void => {
    box.toggleClass('searchOpen', opens)
    button.attr('aria-expanded', String(opens))
    if (opens) input.trigger('focus').trigger('select')
    else clear()
  }

  input
    .attr({ role: 'combobox', 'aria-expanded': 'false', 'aria-controls': 'searchResults', 'aria-autocomplete': 'list' })
    .attr('enterkeyhint', 'search')
    .off('.search')
    .on('input.search', follow)
    .on('keydown.search', (event) => {
      const options = menu.find('[role="option"]')
      const chosen = options.filter('[aria-selected="true"]')
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
      if (event.key === 'Enter') {
        if (chosen.length) location.hash = chosen.attr('href')!
        else searchNow()
      } else if (event.key === 'Escape') {
        if (menu.is(':empty')) {
          toggle(false)
          button.trigger('focus')
        } else clear()
      } else if (!step || !options.length) return
      else choose(input, options, options.index(chosen) + (chosen.length || step > 0 ? step : 0))
      event.preventDefault()
    })
  // Whoever leaves with the keyboard sees the products again. A field that is closed for a search loses it to nobody.
  box.off('.search').on('focusout.search', ({ relatedTarget }) => {
    if (relatedTarget && !box[0]!.contains(relatedTarget as Node)) clear()
  })
  button.off('.search').on('click.search', () => {
    if (!box.hasClass('searchOpen')) toggle(true)
    else if (button.attr('data-onclick') === 'doSearch') searchNow()
    else toggle(false)
  })
}

/** Marks the option that Enter opens; the list goes round. */
function choose(input: JQuery, options: JQuery, position: number): void {
  const option = options.attr('aria-selected', 'false').eq(position % options.length)
  option.attr('aria-selected', 'true')[0]!.scrollIntoView({ block: 'nearest' })
  input.attr('aria-activedescendant', option.attr('id')!)
}

/** The ids of those that share their name with others: only their categories, such as "Medium" and "Large", tell them apart. */
const namesakes = (results: Results): string[] =>
  results.filter((one) => results.some((other) => other !== one && other.name === one.name)).map(({ id }) => id)

/** The results with the part of their names that was asked for. */
function viewOf(results: Results, query: string): object[] {
  const plain = (text: string): string => removeAccents(text.normalize()).replace(/’/g, "'").toLowerCase()
  const wanted = plain(query)
  const alike = new Set(namesakes(results))
  return results.map(({ id, name, defaultname, price }, row) => {
    const letters = Array.from(decodeHtmlEntity(name || defaultname || '').normalize())
    const plainLetters = letters.map(plain)
    // Some letters become two without their accents, such as "œ".
    const letterAt = (position: number): number => {
      let letter = 0
      for (let length = 0; length < position; letter++) length += plainLetters[letter]!.length
      return letter
    }
    const start = plainLetters.join('').indexOf(wanted)
    const [from, to] = start < 0 ? [0, 0] : [letterAt(start), letterAt(start + wanted.length)]
    const text = (...places: [number, number?]): string => letters.slice(...places).join('')
    const category = alike.has(id) && productAt(id)?.divisionid
    return { id, row, price, category, before: text(0, from), match: text(from, to), after: text(to) }
  })
}

// The names of what was found are in another language now.
vimo.functions.language.onChange(() => {
  $('.searchMenu').not(':empty').closest('.searchProductsTypeAhead').find('input').trigger('input')
})

// Whoever goes on to something else on the page has done with the results.
document.addEventListener('click', ({ target }) => {
  const own = $(target as HTMLElement)
    .closest('.searchProductsTypeAhead')
    .find('.searchMenu')
  const others = $('.searchMenu').not(own).not(':empty')
  if (!others.length) return
  latest++
  others.empty()
})

declare module '../../core/templates' {
  interface ProductsTemplates {
    search: typeof search
  }
}
