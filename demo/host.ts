/*
 * Builds the answers for the workbench, a page whose buttons steer a running demo server. A path
 * goes into `hostContentAt`, which runs an act, chooses a way, lists data as JSON or reads a
 * page's file, and gives undefined for a path it does not know. The acts work on the shared
 * `demo`: they write into its merchant, which later page loads read, or steer its link, network
 * and clock. Where an open page should change at once, an act also pushes a message. Acts that
 * change options push nothing, which is why several labels ask for the page to be loaded again.
 */
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { itemsOf } from '../www/_modules/cart/rules/contents'
import type { Flag } from '../www/core/rules/flags'
import { answerQuotes } from './answers/catering'
import { ways } from './answers/ways'
import type { Content } from './content'
import { emailsPage } from './emails'
import type { Merchant } from './merchant'
import { branchId } from './merchant/branches'
import { productId } from './merchant/menu/card'
import { dish } from './merchant/pictures'
import type { Demo } from './server'
import { haveServices } from './services'
import { sparse } from './sparse'

const plateau = branchId('plateau')
/**
 * Counts from the moment of the call, and a negative number gives a past time: `soon(-60)` is an
 * hour ago.
 */
const soon = (minutes: number): string => new Date(Date.now() + minutes * 60_000).toISOString()

/** What the workbench can make the server do, by the words on its buttons. */
const acts: Record<string, (demo: Demo) => void> = {
  'lose the connection for 8 s': (demo) => void demo.restart(8000),
  'swallow everything for 30 s': ({ network }) => {
    // Swallowing lasts until `pass` is called, so the timer is what ends it after 30 seconds.
    network.swallow()
    setTimeout(network.pass, 30_000)
  },
  'take 2 s longer for everything': ({ network }) => network.slow(2000),
  'be as fast as ever again': ({ network }) => network.pass(),
  'take Plateau offline': (demo) => status(demo, { health: 'FAIL', lastActive: soon(-60) }),
  'bring Plateau back': (demo) => status(demo, { health: 'OK', lastActive: soon(0) }),
  'need 75 minutes at Plateau': (demo) => {
    // The same object goes into the branch and into the push, so a page loaded later and a page
    // already open get the same lead time. The path in the push has to name the place that the
    // line before it writes to.
    const value = { value: '75' }
    demo.merchant.branches[plateau]!.configs!.pos!.leadtime = { override: value }
    demo.push('branchs/settings.set', { id: plateau, path: 'pos.leadtime.override', value })
  },
  'close for a minute': (demo) => {
    const description = 'The oven is being swept. Back in a minute.'
    const locales = { en_CA: { description }, fr_CA: { description: 'On ramone le four. De retour dans une minute.' } }
    // The downtime began a minute ago, so it is in force as soon as a page hears of it, and it
    // ends by its own `date_end` without a second push. The list replaces earlier downtimes
    // instead of growing with each press.
    demo.merchant.downtimes = [{ date_start: soon(-1), date_end: soon(1), type: 'maintenance', locales }]
    demo.push('downtime/getDowntimes', demo.merchant.downtimes)
  },
  'show an announcement': (demo) =>
    demo.control('messages', {
      party: {
        showDate: soon(-1),
        date_from: soon(0),
        date_to: soon(10),
        icon: 'bullhorn',
        color: 'info',
        dismissable: true,
        info: { en_CA: 'Live jazz tonight at Plateau.', fr_CA: 'Jazz ce soir au Plateau.' },
        message: {
          en_CA: 'From eight o’clock, with the oven going until midnight.',
          fr_CA: 'Dès vingt heures, et le four chauffe jusqu’à minuit.',
        },
      },
    }),
  'say hello': (demo) => demo.control('toastr', { type: 'success', message: 'The oven is hot.', title: 'Tisonnelle' }),
  'sell out of burrata': (demo) => {
    // The merchant's stock and the push must agree, or a page would show burrata again after
    // loading anew.
    const id = productId('burrata')
    demo.merchant.products[id]!.stock!.units = 0
    demo.push('products/stockUpdate', { id, units: 0 })
  },
  'welcome newcomers with the search, not the sign-in (load the page again)': ({ merchant }) => {
    merchant.options.menu!.guestCheckout = { enabled: '0' }
  },
  'show its menu to everybody (load the page again)': (demo) => access(demo, '0', '0'),
  'show it to customers with an account': (demo) => access(demo, '1', '0'),
  'show it to those whom it has approved': (demo) => access(demo, '1', '1'),
  'offer to pay in two windows of others, or not (load the page again)': ({ merchant: { options } }) => {
    // A toggle that looks at Stripe alone: '1' becomes '0', and anything else, a missing payment
    // option included, becomes '1'. PayPal gets the same flag, so the two cannot drift apart.
    const enabled = options.payment?.stripe?.enabled === '1' ? '0' : '1'
    const clientid = { sandbox: 'demo', live: 'demo' }
    options.payment = { stripe: { enabled }, paypal: { enabled, env: 'sandbox', api: { clientid } } }
  },
  'take money only (load the page again)': (demo) => balances(demo, '0', '0'),
  'let customers pay from a balance': (demo) => balances(demo, '1', '0'),
  'let customers pay with points': (demo) => balances(demo, '0', '1'),
  'agree to the catering quotations': (demo) =>
    answerQuotes(demo, { status: 'pendingClientInput', remark: 'Avec plaisir! Le service est compris.' }),
  'offer a dessert with them, at 14:00, for half in advance': (demo) => offerMore(demo),
  'refuse them': (demo) => answerQuotes(demo, { status: 'Refused', remark: 'Notre four est réservé ce jour-là.' }),
  'refuse their deposits': (demo) =>
    answerQuotes(demo, { status: 'preAuthFailed', remark: 'Carte refusée.', result: 'error' }),
  'be a shop that sends parcels (load the page again)': ({ merchant }) => sendParcels(merchant),
  'show pictures above its menu (load the page again)': ({ merchant }) => showPictures(merchant),
  'have analytics services, or not (load the page again)': ({ merchant }) => {
    // The presence of the options is the state of this toggle, so turning the services off means
    // deleting them.
    if (merchant.options.analytics) delete merchant.options.analytics
    else haveServices(merchant)
  },
  'have its clock 6 minutes ahead': (demo) => void (demo.clock = demo.clock ? 0 : 6 * 60_000),
  'send as little as it can, and that carelessly, or not (load the page again)': (demo) => {
    // The link passes what it sends through `treat` when there is one; undefined lets messages
    // leave unchanged.
    demo.treat = demo.treat ? undefined : sparse
  },
  'announce an update': (demo) => demo.control('systemUpdateCompleted'),
}

/**
 * Writes the change into the branch for later loads and pushes the same fields to open pages.
 */
function status(demo: Demo, change: { health: string; lastActive: string }): void {
  Object.assign(demo.merchant.branches[plateau]!, change)
  demo.push('branchs/branchStatusChange', { id: plateau, ...change })
}

/** The merchant makes something else of the quotations than was asked for. */
function offerMore(demo: Demo): void {
  const { accounts } = demo.merchant
  // Takes the first quotation found in any account; its day serves for the new due date.
  const [quote] = Object.values(accounts).flatMap(({ quotes }) => Object.values(quotes))
  // The first ten characters of the due date are its day, so only the time becomes 14:00. The
  // deposit of 50 is the half in advance that the button speaks of.
  const change = {
    status: 'pendingClientInput',
    remark: 'Nous servons à 14 h, et offrons le dessert à moitié prix.',
    duedate: `${quote?.duedate.slice(0, 10)} 14:00`,
    fees: { deposit: { amount: 50 } },
  }
  // Adds the dessert to the first customer's items only if no line has it yet, so pressing the
  // button again does not add a second one.
  answerQuotes(demo, change, ({ customers }) => {
    const id = productId('tiramisu')
    if (!itemsOf(customers).some((line) => line.id === id))
      customers[0]?.items.push({ id, qty: 20, quotedprice: '4.00' })
  })
}

/**
 * The flags work as a pair: '0', '0' opens the menu to everybody, '1', '0' asks for an account,
 * and '1', '1' for an approved one. Setting both each time leaves nothing over from the button
 * pressed before.
 */
function access({ merchant }: Demo, required: Flag, approved: Flag): void {
  Object.assign(merchant.options.menu!, {
    accountRequired: { enabled: required },
    accountsNeedApproval: { enabled: approved },
  })
}

/**
 * With both flags '0' only money is left. The merchant must already have `prepay` and `loyalty`
 * options, whose other settings stay as they are.
 */
function balances({ merchant }: Demo, prepaid: Flag, points: Flag): void {
  merchant.options.prepay!.enabled = prepaid
  merchant.options.loyalty!.usePoints = { enabled: points }
}

/**
 * Made once, when the module loads; the slides refer to these pictures by id.
 */
const shown = [
  dish('slide pizza', '#f4d9c6', '🍕', '🍅', '🌿'),
  dish('slide salad', '#dcebd2', '🥗', '🥑', '🍋'),
  dish('slide dessert', '#f3dfe8', '🍰', '🍓', '🍨'),
]
/** The menu becomes the merchant's own start page, under three pictures that take turns. */
function showPictures({ options }: Merchant): void {
  // `place` counts from 0, so the names run from "slide 1" to "slide 3". Both languages share this
  // one list.
  const slides = shown.map(({ id }, place) => ({ name: `slide ${place + 1}`, bgImage: `${id}.svg` }))
  const configs = { size: { width: '1000', height: '300' }, slides: { en_CA: slides, fr_CA: slides } }
  options.design!.homeLink = 'categories'
  options.design!.homePage!.slider = { enabled: '1', configs: { ...configs, controls: '1', pager: '1' } }
}

/** Turns the restaurant into a shop whose goods a carrier brings. The pizzas are frozen. */
export function sendParcels(merchant: Merchant): void {
  merchant.options.mode = 'retail'
  merchant.options.shipping = { enabled: '1', flatrate: '12', carriers: { canadapost: { enabled: '1' } } }
  // The products share this one object, so a change to it through one product would show in the
  // others.
  const shipping = { size: { depth: '30', height: '5', width: '30' }, weight: '0.6' }
  // Spreading the old `infos` first keeps their other fields and replaces only `shipping`.
  for (const product of Object.values(merchant.products)) product.infos = { ...product.infos, shipping }
}

/**
 * Keyed by file extension. A new kind of file in the host folder needs an entry here as well as a
 * place in the pattern that picks `file`.
 */
const types: Record<string, string> = { html: 'text/html', css: 'text/css', js: 'text/javascript' }
/**
 * Finds the installed package through its entry file and takes the ES module beside it, because
 * the host page loads it with a browser `import`.
 */
const penpal = join(dirname(createRequire(import.meta.url).resolve('penpal')), 'penpal.mjs')

/** The workbench: a host page that frames the client, with buttons for both sides of it. */
export async function hostContentAt(demo: Demo, path: string): Promise<Content | undefined> {
  // The labels contain spaces and commas and are compared as they stand, so the path must arrive
  // decoded. Without a match `wanted` is empty and names no act.
  const wanted = /^\/host\/do\/(.+)$/.exec(path)?.[1] ?? ''
  if (Object.hasOwn(acts, wanted)) {
    // The answer leaves first: some acts cut it off.
    setTimeout(acts[wanted]!, 50, demo)
    // Says that the act is due, not that it has worked: it runs 50 ms later.
    return { type: 'text/plain', body: 'Done' }
  }
  if (path === '/host/choices.json') {
    const branches = Object.values(demo.merchant.branches).map(({ id, name }) => ({ id, name }))
    // Each name maps to itself because the page's `buttons` takes pairs of label and action, and
    // here the label is the action.
    const names = Object.fromEntries(Object.keys(acts).map((name) => [name, name]))
    return {
      type: 'application/json',
      body: JSON.stringify({ branches, acts: names, ways: Object.keys(ways), way: demo.merchant.way }),
    }
  }
  if (path === '/host/heard.json') return { type: 'application/json', body: JSON.stringify(demo.merchant.heard) }
  // `Object.hasOwn` keeps inherited names such as "toString" from counting as ways. An unknown way
  // falls through to the checks below and ends as undefined.
  const way = /^\/host\/way\/(.+)$/.exec(path)?.[1]
  if (way && Object.hasOwn(ways, way)) {
    demo.merchant.way = way
    return { type: 'text/plain', body: 'Done' }
  }
  const language = /^\/host\/emails\/(en_CA|fr_CA)$/.exec(path)?.[1]
  if (language) return { type: 'text/html; charset=utf-8', body: emailsPage(demo.merchant, language) }
  if (path === '/host/penpal.js') return { type: types.js!, body: await readFile(penpal) }
  // Besides the index, the pattern lets through just `host.css` and `host.js`, so no path can lead
  // out of the folder. "/host/host.css" gives "host.css", whose extension then picks "text/css".
  const file = path === '/host' || path === '/host/' ? 'index.html' : /^\/host\/(host\.(?:css|js))$/.exec(path)?.[1]
  if (!file) return undefined
  return {
    type: `${types[file.split('.')[1]!]}; charset=utf-8`,
    body: await readFile(join(import.meta.dirname, 'host', file)),
  }
}
