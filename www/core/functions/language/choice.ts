import { $ } from '../../dom'
import { firstScreen, freeLine } from '../../firstScreen'
import { merge } from '../../merge'
import { phoneShell } from '../../mobile/shell'
import { awaitTexts } from '../../parts'
import { isDriven } from '../../phantom'
import { request } from '../../request'
import { loadScript } from '../../scripts'
import { isKiosk, storeKey } from '../../state'
import { vimo } from '../../vimo'
import { pause } from '../../wait'
import { parseLocales } from './page'
import { choose, fallbacks } from './preferred'
import { getLocale, host, lacking } from './texts'

/** Who wants to know of every change of the language, in the order of registration. */
export const _onChangeSubscribes: (() => void)[] = []

export function onChange(subscriber: () => void): void {
  _onChangeSubscribes.push(subscriber)
}

/** The language of the page before anybody had touched it. */
let own = ''
void firstScreen.then(() => {
  own = vimo.cfg.language
})

/** Milliseconds that a phone has to tell its language. */
const patience = 2000

/** Makes a language the current one, for texts and the browser's own aids alike. */
function speak(language: string): void {
  vimo.cfg.language = language
  document.documentElement.lang = language.slice(0, 2)
}

/**
 * Chooses the language to begin with: the best supported one of the preferred list, else of what the device or the
 * browser prefers. On a phone the answer, and with it the callback, can come later; one without an answer speaks the French of
 * Québec.
 */
export function defaultLang(preferred?: readonly string[] | null, done?: () => void): void {
  if (vimo.cfg.mobile && !preferred) {
    askPhone((language) => {
      // The customer may have chosen one before the device answers.
      if (vimo.cfg.language) done?.()
      else defaultLang([language || 'fr-CA'], done)
    })
    return
  }
  const { system, user } = vimo.cfg.supportedLanguages
  const candidates = preferred ?? user ?? navigator.languages ?? [navigator.language]
  const found = choose(candidates, system)
  if (found && vimo.env === 'dev') {
    const related = candidates.find((code) => fallbacks[code.replace('-', '_')]?.[0] === found)
    const isExact = candidates.some((code) => code.replace('-', '_') === found)
    vimo.log(`defaultLang found ${found} from user language${isExact ? 's' : ` ${related}`}`)
  }
  speak(found ?? system[0] ?? 'en_CA')
  done?.()
}

/** Tells the language that the phone prefers: none if it can't say, or doesn't in time. */
function askPhone(told: (language: string) => void): void {
  let isTold = false
  const answer = (language = ''): void => {
    clearTimeout(timer)
    if (!isTold) told(language)
    isTold = true
  }
  const timer = setTimeout(answer, patience)
  try {
    const ask = phoneShell()?.preferredLanguage
    if (ask) ask(answer, () => answer())
    else answer()
  } catch (error) {
    vimo.log('W', error)
    answer()
  }
}

/** A shell that was slower than the start tells its language only now. Whoever has chosen one himself keeps it. */
export function hearPhone(): void {
  askPhone((code) => {
    const { cfg, datas, storage } = vimo
    const language = choose([code], cfg.supportedLanguages.system)
    if (!language || language === cfg.language || storage.getItem(storeKey('language')) || datas.user?.language) return
    own = language
    switchTo(language)
  })
}

const termsPages = [
  '#!/politique-de-confidentialite-et-conditions-d-utilisation',
  '#!/privacy-policy-and-conditions-of-usage',
]

/** Switches to a supported language, given by its code or by the menu item that names it, and renders the page anew. */
export function change(choice?: string | Element | JQuery | null): void {
  const language = typeof choice === 'string' ? choice : choice && $(choice as JQuery).attr('vimo-lng-select')
  if (!language || language === vimo.cfg.language) return
  if (!vimo.cfg.supportedLanguages.system.includes(language)) {
    vimo.log('W', `Language ${language} is not supported`)
    return
  }
  if (!isDriven() && vimo.storage) {
    if (!isKiosk()) vimo.storage.setItem(storeKey('language'), language)
    if (vimo.datas.user?.id) request('account/setLanguage', language)
  }
  switchTo(language)
}

/** At a kiosk the next customer is a stranger: the page speaks as it did before the last one came. */
export function forgetChoice(): void {
  if (isKiosk() && own && own !== vimo.cfg.language) switchTo(own)
}

function switchTo(language: string): void {
  speak(language)
  completeTexts()
  renderAnew()
  vimo.log('I', `New language : ${language}`)
  for (const subscriber of _onChangeSubscribes) subscriber()
}

/** Milliseconds for which late files wait for the texts: an order without some is better than none. */
const textPatience = 5000
let isCompleting = false

/** Fetches all texts, where the page has begun with those of its first screens. */
function completeTexts(): void {
  if (!host.firstTexts || isCompleting) return
  isCompleting = true
  awaitTexts(Promise.race([fetchTexts(host.firstTexts), pause(textPatience)]))
}
void freeLine().then(completeTexts)

async function fetchTexts(first: object): Promise<void> {
  while (!(await loadScript('./system/locales.js'))) await pause(1000)
  host.firstTexts = undefined
  // The merchant's scripts may have changed some.
  merge(host.locales || {}, first)
  const hasArrived = [...lacking].some((path) => getLocale(path))
  lacking.clear()
  if (hasArrived) renderAnew()
}

/** Writes all texts of the page anew. */
function renderAnew(): void {
  markCurrent()
  parseLocales()
  const { system } = vimo.modules
  if (termsPages.some((page) => location.hash.startsWith(page))) system.termsOfUseLoad()
  try {
    system.title.setDocTitle()
  } catch {}
}

/** Forgets the choice: the next rendering pass chooses anew. */
export function clear(): void {
  vimo.cfg.language = ''
  vimo.storage?.removeItem(storeKey('language'))
}

/** Names the current language in the menu and ticks its entry. Each language is named in its own words. */
function markCurrent(): void {
  const { language } = vimo.cfg
  const name = $('<span>').attr('vimo-lang', `system.languages.${language}`)
  $('.currentLanguage').empty().append(name)
  $('.language-nav .dropdown-menu [vimo-lng-select]').each((_index, item) => {
    const code = item.getAttribute('vimo-lng-select')!
    $(item)
      .attr({ lang: code.slice(0, 2), 'aria-current': String(code === language) })
      .find('i')
      .toggleClass('fa-check', code === language)
  })
}

/** Shows the current language in the menu and makes the menu's entries work; once more after the menu is redrawn. */
export function bindDropdown(chosen?: () => void): void {
  markCurrent()
  for (const element of $('.currentLanguage').toArray()) parseLocales(element)
  $('[vimo-lng-select]')
    .off('click.language')
    .on('click.language', (event) => {
      event.preventDefault()
      change(event.currentTarget)
      chosen?.()
    })
}
