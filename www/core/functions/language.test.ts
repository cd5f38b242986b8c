/*
 * Runs the language functions against a small shop that is set up anew before each test: looking
 * texts up by path, rendering them into the page, and choosing or changing the language. The
 * imports work by their side effects, as they fill `vimo.functions`; dates are imported outright
 * because the language functions would otherwise fetch them later. Rendering tests put markup into
 * the page through `rendered` and compare what `parseLocales` leaves there. Site, storage, page
 * and log are shared, so a test that replaces a function, a clock or a subscriber list puts it
 * back itself.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import { openStore } from '../storage'
import { vimo } from '../vimo'
import './arrays'
import './financial'
import './phones'
import './strings'
import './time'
import './language'
import './language/dates'
import './language/lists'

const { language } = vimo.functions
const log = vi.fn()

/**
 * An empty string stands for a translation that is lacking: `text('', 'Seulement')` makes an
 * English lookup fall back to the French words.
 */
const text = (en_CA: string, fr_CA: string) => ({ en_CA, fr_CA })

// The shell is removed first, since a test that sets `phoneShell` would otherwise leave a phone to
// be asked in the tests after it.
beforeEach(() => {
  Reflect.deleteProperty(globalThis, 'phoneShell')
  localStorage.clear()
  log.mockClear()
  document.body.innerHTML = ''
  location.hash = ''
  // The language starts undefined so that the `change` at the end isn't taken for a change to the
  // language already in use, which would return at once. The masks put the currency sign in front
  // for English (-1) and behind for French (1).
  openSite({
    log,
    storage: openStore('shop'),
    datas: {
      siteInfos: { name: 'Tom & <b>Co</b>', phone: '4185551234' },
      cart: { total: 12.5 },
      locales: {
        en_CA: { masks: { money: { signpos: -1 } } },
        fr_CA: { masks: { money: { signpos: 1 } } },
      },
      products: {
        cake: { locales: { en_CA: { name: 'Caf&eacute; <b>& cake</b>' } } },
        pizza: {
          locales: { en_CA: { name: 'Pizza*TM*' }, fr_CA: { name: 'Pizza maison' } },
          note: text('', 'Piquant'),
        },
      },
    },
    cfg: {
      language: undefined,
      site: { id: 'shop', name: 'Shop' },
      supportedLanguages: { system: ['en_CA', 'fr_CA'] },
    },
    modules: { system: { termsOfUseLoad: vi.fn(), title: { setDocTitle: vi.fn() } } },
  })
  // Each text carries a difficulty of its own. In `escaped`, u00e9 has lost its backslash and %E8
  // is a single byte, and both are to become letters; the signs in "100%bacon" and "50 %de" are
  // also followed by hex digits, yet have to stay. Under `label`, one text sits below a further
  // `label` and one does not.
  language.loadLanguages({
    words: {
      hello: text('Hello', 'Bonjour'),
      french: text('', 'Seulement'),
      label: { name: { label: text('Name', 'Nom') }, own: text('Own', 'Propre'), empty: { label: text('', '') } },
      site: text('Call {{name}} &amp; us', 'Appelez {{name}}'),
      lines: text('One\nTwo', 'Un\nDeux'),
      welcome: text('At {{name}}', ''),
      deposit: text('Pay __attr:data-pct__% to __attr:data-none__ <b>now</b>', ''),
      trade: text('Cola*TM* *(R)*', 'Cola*MC*'),
      escaped: text('cafu00e9 %26 th\\u00e9, 2%E8me, 100%bacon, 50 %de', ''),
      hint: text('<a title="Cola*TM*<b>">?</a>', ''),
    },
    products: { stock: { inStock: text('In stock', 'En inventaire'), outOfStock: text('Out of stock', 'Rupture') } },
    system: { languages: { en_CA: 'English', fr_CA: 'Français' }, conjunctions: { at: text('at', 'à') } },
  })
  // Comes after the texts and the supported languages, which it needs. It also stores en_CA as the
  // choice, on which the test of a refused language relies.
  language.change('en_CA')
  // The change has logged the new language; without this, a test that compares the whole list of
  // log calls would find that entry too.
  log.mockClear()
})

/** Renders markup inside a wrapper and returns what the wrapper then holds. */
function rendered(markup: string, code?: string): HTMLElement {
  // Without a code, the current language is used, which is en_CA after the set-up. Wrappers of
  // earlier calls stay in the body until the next test begins.
  const wrapper = document.createElement('div')
  wrapper.innerHTML = markup
  document.body.append(wrapper)
  language.parseLocales(wrapper, code)
  return wrapper
}

// A code without texts falls back: fr_FR finds the words of fr_CA, and zz_ZZ the English ones. A
// final `label` may be left out or be one too many, so `words.label.name` and
// `words.label.own.label` both find their text. `system.languages` is itself keyed by language
// codes and therefore reads like a text, which gives "Français" for fr_CA.
describe('looking up a text', () => {
  test.each([
    ['words.hello', 'en_CA', 'Hello'],
    ['locales.words.hello', 'fr_CA', 'Bonjour'],
    ['words.hello', 'fr_FR', 'Bonjour'],
    ['words.hello', 'zz_ZZ', 'Hello'],
    ['words.french', 'en_CA', 'Seulement'],
    ['system.languages.fr_CA', 'en_CA', 'Français'],
    ['system.languages', 'fr_CA', 'Français'],
    ['words.label.own.label', 'en_CA', 'Own'],
    ['words.label.name', 'fr_CA', 'Nom'],
    ['words.label.empty', 'en_CA', ''],
    ['words.label.empty.label', 'en_CA', ''],
    ['words.site', 'en_CA', 'Call Tom & <b>Co</b> & us'],
    ['words.missing', 'en_CA', ''],
    ['words', 'en_CA', ''],
    ['vimo.datas.products.pizza.locales.%LANG%.name', 'fr_CA', 'Pizza maison'],
    ['vimo.datas.products.pizza.note', 'en_CA', 'Piquant'],
    ['vimo.cfg.site.name', 'en_CA', 'Shop'],
    ['vimo.datas.nothing.%LANG%', 'en_CA', ''],
  ])('%s in %s', (path, code, expected) => {
    expect(language.getLocale(path, code)).toBe(expected)
  })

  // Callers get the empty string as for a missing text, not an exception; the warning holds the
  // record as JSON so that the wrong call can be found.
  test('a record in place of a path is refused with a warning', () => {
    expect(language.getLocale({ a: 1 } as unknown as string)).toBe('')
    expect(log).toHaveBeenCalledWith('W', 'getLocale path is an object: {"a":1}')
  })
})

// The table's own texts may hold markup, while values filled into them come out as text: in
// `words.deposit`, `<b>now</b>` stays an element and the `<i>5</i>` of `data-pct` is escaped. A
// placeholder whose attribute is lacking stays as it stands.
describe('rendering', () => {
  // Some results worked out: 3723000 milliseconds are 3723 seconds, that is 1 hour, 2 minutes and
  // 3 seconds. In the link, PIZZ becomes 7499 on a phone's keypad and the extension x2 is dropped,
  // while the words shown keep both. The time ending in Z still reads 23 : 05, because the Z is
  // cut off before parsing and no zone shifts the hour.
  test.each([
    ['a text', '<p vimo-lang="words.hello">old</p>', '>Hello<'],
    ['a missing text keeps the words that are there', '<p vimo-lang="words.no">old</p>', '>old<'],
    ['the fallback', '<p vimo-lang="words.no" vimo-lang-fallback="words.hello"></p>', '>Hello<'],
    ['line breaks', '<p vimo-lang="words.lines"></p>', '>One<br>Two<'],
    ['the site as text', '<p vimo-lang="words.site"></p>', '>Call Tom &amp; &lt;b&gt;Co&lt;/b&gt; &amp; us<'],
    ['an option', '<option vimo-lang="words.trade"></option>', '>Cola™ ®<'],
    ['a trademark', '<p vimo-lang="words.trade"></p>', '>Cola<sup class="trademark">TM</sup> ®<'],
    ['damaged characters', '<p vimo-lang="words.escaped"></p>', '>café &amp; thé, 2ème, 100%bacon, 50 %de<'],
    [
      'values of the element as text',
      '<p vimo-lang="words.deposit" data-pct="<i>5</i>"></p>',
      '>Pay &lt;i&gt;5&lt;/i&gt;% to __attr:data-none__ <b>now</b><',
    ],
    [
      'words around it as text, with one text of the table',
      '<p vimo-lang="words.hello" vimo-lang-prepend="&lt;i&gt; " vimo-lang-append=" ({*locale:words.lines*})"></p>',
      '>&lt;i&gt; Hello (One<br>Two)<',
    ],
    [
      'the name of a product as text',
      '<p vimo-lang="vimo.datas.products.cake.locales.%LANG%.name"></p>',
      '>Café &lt;b&gt;&amp; cake&lt;/b&gt;<',
    ],
    [
      'amounts behind it, one that is owed and one that has yet to come',
      '<p vimo-lang="words.hello" vimo-lang-append=" {*price:-3.5*}"></p><p vimo-lang="words.hello" vimo-lang-append=" {*price:*}"></p>',
      '>Hello $-3.50</p><p vimo-lang="words.hello" vimo-lang-append=" {*price:*}">Hello …<',
    ],
    ['stock', '<p vimo-lang="words.hello" vimo-inStock="3"></p>', '>Hello  (3 In stock)<'],
    ['no stock', '<p vimo-lang="words.hello" vimo-inStock="0"></p>', '>Hello  (Out of stock)<'],
    ['a price', '<p vimo-lang-price="1234.5"></p>', '>$1234.50<'],
    ['the price at a path', '<p vimo-lang-price="vimo.datas.cart.total"></p>', '>$12.50<'],
    ['a missing price', '<p vimo-lang-price="vimo.datas.cart.none"></p>', '>$0.00<'],
    ['a phone number', '<p vimo-lang-phone="4185551234"></p>', '>1(418) 555-1234<'],
    [
      'a link that calls it',
      '<a href="tel:418 555-PIZZ x2"><b vimo-lang-phone="418 555-PIZZ x2"></b></a>',
      '<a href="tel:4185557499"><b vimo-lang-phone="418 555-PIZZ x2">418 555-PIZZ x2<',
    ],
    ['a duration', '<p vimo-diffTime="3723000"></p>', '>01:02:03<'],
    ['a date', '<p vimo-date="2024-03-09 17:05"></p>', '>Saturday, March 9, 2024 at 17:05<'],
    ['a date in its own pattern', '<p vimo-date="2024-03-09" vimo-date-format="D/M/YY"></p>', '>9/3/24<'],
    ['no date', '<p vimo-date="soon">later</p>', '>later<'],
    [
      'a date and time, its digits untouched',
      '<p vimo-time="2024-03-09T23:05:00.000Z"></p>',
      '>Saturday, March 9, 2024 <span vimo-lang="system.conjunctions.at">at</span> 23 : 05<',
    ],
  ])('%s', (_what, markup, expected) => {
    // The expected parts begin with > and end with <, so they pin down the whole content between
    // two tags: `>Hello<` would not match if "old" were still beside it.
    expect(rendered(markup).innerHTML).toContain(expected)
  })

  test("no value from outside becomes markup, in escapes, through another text's place or out of an attribute neither", () => {
    const attack = '<img src="x" onerror="attack()">'
    // The name holds its signs in three spellings: percent escapes, u003c without a backslash, and
    // plain. Damaged characters are mended in the table's texts, but a name put in for {{name}}
    // has to come out letter by letter.
    vimo.datas.siteInfos = { name: `%3Cb%3E u003cb ${attack}` } as typeof vimo.datas.siteInfos
    Object.assign(vimo.datas.products, { bad: { name: text(attack, '') } })
    // In `words.hint` the trademark stands inside a title. Written there as a `sup` element, the
    // quotes of its class would end the attribute and the `<b>` after it would become an element,
    // which the last check would find.
    const inside = rendered(`<p vimo-lang="words.welcome"></p>
      <i vimo-lang="words.hello" vimo-lang-append=" {*locale:vimo.datas.products.bad.name*}"></i>
      <i vimo-lang="words.hint"></i>`)
    expect(inside.querySelector('p')?.textContent).toBe(`At %3Cb%3E u003cb ${attack}`)
    expect(inside.querySelector('b, img')).toBe(null)
  })

  test('French has its own forms', () => {
    const markup = `<p vimo-lang-price="12.5"></p><p vimo-date="2024-03-09 17:05"></p>
      <p vimo-time="2024-03-09T23:05:00.000Z"></p>`
    // Runs of white space are folded because the markup itself has a line break between its
    // paragraphs. The two kinds of date differ on purpose: `vimo-date` gives "2024 à 17:05",
    // `vimo-time` has a comma before the year and spaces around the colon.
    expect(rendered(markup, 'fr_CA').textContent?.replace(/\s+/g, ' ')).toBe(
      '12,50$samedi, 9 mars 2024 à 17:05 samedi, 9 mars, 2024 à 23 : 05',
    )
  })

  test('texts of fields and attributes go to their places', () => {
    const inside = rendered(`
      <input id="text" vimo-lang="words.trade"><textarea id="area" vimo-lang="words.lines"></textarea>
      <input id="send" type="submit" vimo-lang="words.hello"><select id="choice" vimo-lang="words.hello"></select>
      <optgroup id="group" vimo-lang="words.lines" vimo-lang-label="words.hello"></optgroup>
      <i id="icon" vimo-lang-title="words.lines" vimo-lang-data-original-title="words.lines"
        vimo-lang-tooltip="words.hello" vimo-lang-data-content="words.lines"></i>
      <i id="tip" data-bs-original-title="Bonjour" aria-label="Bonjour" vimo-lang-title="words.hello"></i>
      <i id="name" vimo-lang-title="vimo.datas.products.cake.locales.%LANG%.name"></i>
      <i id="escaped" vimo-lang-title="words.escaped"></i>
      <input vimo-lang="words.hello"><span class="floatLabel">Bonjour</span>
      <textarea vimo-lang="words.hello"></textarea><span class="floatLabel">Bonjour</span>`)
    // Gives null for an attribute that is lacking but undefined for an element that is, so a check
    // for null also proves that the element is there.
    const attribute = (id: string, name: string) => inside.querySelector(`#${id}`)?.getAttribute(name)
    expect(attribute('text', 'placeholder')).toBe('Cola™ ®')
    // A line break depends on its place: a placeholder gets a space, a title keeps the break
    // itself, and `data-content` gets a `<br/>`.
    expect(attribute('area', 'placeholder')).toBe('One Two')
    expect(attribute('send', 'value')).toBe('Hello')
    expect(inside.querySelector('#choice')?.textContent).toBe('')
    expect(attribute('group', 'label')).toBe('Hello')
    expect(inside.querySelector('#group')?.textContent).toBe('')
    expect(attribute('icon', 'title')).toBe('One\nTwo')
    // Two attributes of the icon aim at this one, and `vimo-lang-tooltip` prevails over
    // `vimo-lang-data-original-title`, which would have given "One" and "Two".
    expect(attribute('icon', 'data-original-title')).toBe('Hello')
    expect(attribute('name', 'title')).toBe('Café <b>& cake</b>')
    expect(attribute('escaped', 'title')).toBe('café & thé, 2ème, 100%bacon, 50 %de')
    expect(attribute('icon', 'data-content')).toBe('One<br/>Two')
    // What has a tooltip keeps no title of its own, or the browser would show both.
    const tip = ['title', 'data-bs-original-title', 'aria-label'].map((name) => attribute('tip', name))
    expect(tip).toEqual([null, 'Hello', 'Hello'])
    // The label beside a field repeats the field's text and so has to change its language along
    // with it.
    expect([...inside.querySelectorAll('.floatLabel')].map((label) => label.textContent)).toEqual(['Hello', 'Hello'])
  })

  test('a target with a text of its own is rendered alone, without one its attributes stay', () => {
    const own = rendered('<p vimo-lang="words.no"><b vimo-lang="words.hello">old</b></p>').firstElementChild!
    // The pass over the wrapper has already been through this markup, so the inner element is put
    // back to "old" before its parent is rendered as the target.
    own.innerHTML = '<b vimo-lang="words.hello">old</b>'
    language.parseLocales(own)
    expect(own.textContent).toBe('old')
    // Appended after the pass over the empty wrapper, so only the direct call below could have
    // given it a title.
    const other = rendered('').appendChild(document.createElement('p'))
    other.setAttribute('vimo-lang-title', 'words.hello')
    language.parseLocales(other)
    expect(other.hasAttribute('title')).toBe(false)
  })

  test('the currency sign stands where the language has it', () => {
    const group = '<p class="input-group" data-input-type="money"><i class="input-group-addon">$</i><input></p>'
    expect(rendered(group).querySelector('p')?.firstElementChild?.localName).toBe('i')
    expect(rendered(group, 'fr_CA').querySelector('p')?.lastElementChild?.localName).toBe('i')
  })

  test('elements for one language, charts, and the warnings for missing texts', () => {
    const inside = rendered(`<i lang-show-if="en_CA"></i><b lang-show-if="fr_CA"></b>
      <p vimo-lang="words.no"></p><p vimo-lang="vimo.datas.products.none.name"></p>`)
    expect(inside.querySelector('i')?.style.display).not.toBe('none')
    expect(inside.querySelector('b')?.style.display).toBe('none')
    // The whole list is compared: a missing text of the table is warned about once, and a missing
    // path into the site's data not at all.
    expect(log.mock.calls).toEqual([['W', 'Locale words.no not found']])
  })

  test('one element that fails leaves the others alone', () => {
    // Kept to be put back at the end, since the time functions are shared with the tests that
    // follow.
    const { clockStr } = vimo.functions.time
    vimo.functions.time.clockStr = () => {
      throw new Error('no clock')
    }
    expect(rendered('<p vimo-diffTime="1"></p><p vimo-lang="words.hello"></p>').textContent).toBe('Hello')
    vimo.functions.time.clockStr = clockStr
  })
})

// Codes are compared with - turned into _. fr-FR has fr_CA as its fallback and wins over de-DE,
// which has no match; a bare "fr" matches nothing here either, so the first supported language,
// en_CA, is taken.
describe('the language in use', () => {
  test.each([
    [['fr-CA'], 'fr_CA', 'mars'],
    [['de-DE', 'fr-FR'], 'fr_CA', 'mars'],
    [['fr'], 'en_CA', 'March'],
    [['de-DE'], 'en_CA', 'March'],
  ])('%s chooses %s', (preferred, expected, month) => {
    const done = vi.fn()
    language.defaultLang(preferred, done)
    // The name of the month shows that dates follow the new language too, not only the texts.
    const date = rendered('<p vimo-date="2024-03-09" vimo-date-format="MMMM"></p>').textContent
    expect([vimo.cfg.language, document.documentElement.lang, date]).toEqual([expected, expected.slice(0, 2), month])
    expect(done).toHaveBeenCalledOnce()
  })

  test('a phone is asked first; until it answers, texts wait', () => {
    let answer = (_language: string): void => {}
    // The shell only hands over its callback, so the test decides when the phone answers. An
    // answer has to come within the two seconds after which the language is chosen without it.
    Object.assign(globalThis, { phoneShell: { preferredLanguage: (found: typeof answer) => (answer = found) } })
    vimo.cfg.mobile = true
    // With a language still set, rendering would have nothing to ask the phone for.
    language.clear()
    const inside = rendered('<p vimo-lang="words.hello">…</p>')
    expect(inside.textContent).toBe('…')
    answer('fr-CA')
    expect(inside.textContent).toBe('Bonjour')
  })

  // `expect.unreachable` throws when it is called, which stands for a shell that fails. That
  // counts at once as an answer without a language, while silence does so only when the time is
  // up; both lead to fr-CA.
  test.each([
    ['never answers', () => {}],
    ['fails', () => expect.unreachable()],
  ])('a phone that %s speaks French', (_name, preferredLanguage) => {
    // Has to come before the rendering, which starts the timer for the phone's answer; a real
    // timer would not heed the advance of 2000 milliseconds below.
    vi.useFakeTimers()
    Object.assign(globalThis, { phoneShell: { preferredLanguage } })
    vimo.cfg.mobile = true
    language.clear()
    const inside = rendered('<p vimo-lang="words.hello">…</p>')
    vi.advanceTimersByTime(2000)
    expect(inside.textContent).toBe('Bonjour')
    vi.useRealTimers()
  })

  test('a change renders the page, is kept, and reaches the server for a signed-in customer only', () => {
    const told = vi.fn()
    language.onChange(told)
    document.body.innerHTML = '<b class="currentLanguage"></b><p vimo-lang="words.hello"></p>'
    language.change('fr_CA')
    // A second change to the same language returns early, so the subscriber is told only once.
    language.change('fr_CA')
    expect(document.body.textContent).toBe('FrançaisBonjour')
    expect(document.body.getAttribute('vimo-lang-rendered')).toBe('true')
    expect(vimo.storage.getItem('vimo.shop.language')).toBe('fr_CA')
    expect(told).toHaveBeenCalledOnce()
    expect(vimo._emit).not.toHaveBeenCalled()
    vimo.datas.user = { id: '1' }
    language.change('en_CA')
    expect(vimo._emit).toHaveBeenCalledWith({ module: 'account', action: 'setLanguage', datas: 'en_CA' })
    // The list outlives the test and is emptied in place, or later changes would still call this
    // subscriber.
    language._onChangeSubscribes.length = 0
  })

  test('of a long list, what is in the window speaks the new language first', async () => {
    const row = '<li vimo-lang="vimo.datas.products.pizza.locales.%LANG%.name"></li>'
    document.body.innerHTML = `<h1 vimo-lang="vimo.datas.products.pizza.locales.%LANG%.name"></h1><ul>${row.repeat(200)}</ul>`
    const [first, ...rest] = [...document.querySelectorAll('li')]
    // Every row but the first claims to lie one pixel below the window, so only the heading and
    // the first row count as visible.
    for (const one of rest) one.getBoundingClientRect = () => new DOMRect(0, innerHeight + 1, 100, 20)
    const former = performance.now
    // Each row takes long: the page has to show in between.
    let now = 0
    // Each look at the clock moves it on by 100 milliseconds, so the time for one go is soon used
    // up. The real clock returns right after the change, and the rows that were put off are
    // rendered with it.
    performance.now = () => (now += 100)
    language.change('fr_CA')
    performance.now = former
    const shown = (element: Element | undefined) => element?.textContent
    // Checked before anything is awaited: the last row is still empty here and gets its text only
    // in a later go.
    expect([document.querySelector('h1')!, first, rest.at(-1)].map(shown)).toEqual(['Pizza maison', 'Pizza maison', ''])
    await vi.waitFor(() => expect(rest.every((one) => shown(one) === 'Pizza maison')).toBe(true))
  })

  test('a language that the system does not speak is refused', () => {
    language.change('zz')
    expect([vimo.cfg.language, vimo.storage.getItem('vimo.shop.language')]).toEqual(['en_CA', 'en_CA'])
  })

  test('the menu changes the language once for each click, however often it is bound', () => {
    document.body.innerHTML = `<div class="language-nav"><b class="currentLanguage"></b><ul class="dropdown-menu">
      <li><a vimo-lng-select="en_CA"><i></i></a></li><li><a vimo-lng-select="fr_CA"><i></i></a></li></ul></div>`
    const chosen = vi.fn()
    language.bindDropdown(chosen)
    // Binding again replaces the former click handler; if it were added to it, `chosen` would be
    // called twice for the one click.
    language.bindDropdown(chosen)
    expect(document.querySelector('.currentLanguage')?.textContent).toBe('English')
    document.querySelector<HTMLElement>('[vimo-lng-select="fr_CA"]')?.click()
    expect(chosen).toHaveBeenCalledOnce()
    expect(vimo.cfg.language).toBe('fr_CA')
    expect(document.querySelector('.fa-check')?.parentElement?.getAttribute('vimo-lng-select')).toBe('fr_CA')
  })
})
