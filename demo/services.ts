/*
 * Plays the analytics services for the demo's page and keeps what they are told. One part switches
 * every service on in the merchant's options, a script points the page's service addresses at this
 * server, and a handler answers them and adds each message to the merchant's `heard` list.
 */
import type { IncomingMessage } from 'node:http'
import type { Merchant } from './merchant'
import { standIn } from './pages'

/** What an analytics service has been told. */
export interface Heard {
  service: string
  /**
   * The parsed JSON of a POST, otherwise the decoded rest of the address.
   */
  words: unknown
}

/** As many as anybody reads. */
const most = 300

const on = { enabled: '1' } as const

/** The merchant has every service, and wants to hear of everything. */
export function haveServices({ options }: Merchant): void {
  const activity = (cat: string): object => ({ ...on, id: '1234567', cat, type: 'order0' })
  // `events('checkout', 'purchase')` gives `{ checkout: '1', purchase: '1' }`. The facebook events
  // below hold `{ enabled: '1' }` objects instead.
  const events = (...names: string[]): Record<string, '1'> => Object.fromEntries(names.map((name) => [name, '1']))
  options.analytics = {
    google: {
      id: 'UA-1234567-1',
      ecommerce: { ...on, events: events('addProduct', 'addImpression', 'checkout', 'purchase') },
      tagManager: {
        ...on,
        id: 'GTM-DEMO',
        events: events('productsImpressions', 'productDetail', 'addToCart', 'removeFromCart', 'checkout', 'purchase'),
      },
      adwords: { ...on, purchase: { id: 'AW-1234567', label: 'order placed' } },
      dblClick: {
        ...on,
        events: { init: activity('visit'), checkout: activity('chkout'), purchase: activity('bought') },
      },
    },
    facebook: {
      offsite: {
        ...on,
        id: '1234567890',
        events: Object.fromEntries(
          ['ViewContent', 'AddToCart', 'InitiateCheckout', 'Purchase', 'CompleteRegistration'].map((name) => [
            name,
            on,
          ]),
        ),
      },
    },
  }
}

/** Makes the page one of the production site, whose services are here. */
export const servicesScript = /* html */ `<script>
  cfg.site.statsid = '2'
  Object.assign(cfg.settings, {
    productionhost: location.hostname,
    statsurl: '/services',
    statsglobalid: 1,
    analytics: {
      google: '/services/google.js',
      tagManager: '/services/tagManager.js',
      pixel: '/services/pixel.js',
      floodlight: '/services/floodlight/',
      adwords: '/services/adwords',
    },
  })
</script>`

/** The services: their scripts, and what they are told by a page, a frame or a picture. */
export async function serviceContentAt(
  { heard }: Merchant,
  request: IncomingMessage,
): Promise<{ type: string; body: string } | undefined> {
  const address = request.url ?? ''
  // The name ends at the first character that isn't a word character: `/services/google.js` gives
  // `google` and `.js`. Other addresses give an empty list, and so no service.
  const [, service, rest = ''] = /^\/services\/(\w+)(.*)$/.exec(address) ?? []
  // Lets the server look for the content elsewhere.
  if (!service) return undefined
  // One script serves for all of them, and loading it isn't recorded as a message.
  if (rest.startsWith('.js')) return { type: 'text/javascript', body: standIn('services.js') }
  let words: unknown = decodeURIComponent(rest)
  if (request.method === 'POST') {
    const parts: Buffer[] = []
    // The pieces are joined as bytes before they become text, since a character may be split
    // between two of them.
    for await (const part of request) parts.push(part)
    words = JSON.parse(Buffer.concat(parts).toString())
  }
  heard.push({ service, words })
  // Drops the oldest from the front, in the merchant's own list: 301 entries lose one. Below the
  // limit the count is negative, which `splice` takes as zero.
  heard.splice(0, heard.length - most)
  return service === 'adwords' ? { type: 'image/svg+xml', body: picture } : { type: 'text/html', body: '' }
}
/**
 * Set by the time a request comes in, though it stands below the function that reads it.
 */
const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>'
