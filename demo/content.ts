import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { batchOf, categoriesOf } from './answers/menu'
import type { Merchant } from './merchant'
import { branchId } from './merchant/branches'
import { pictureOf } from './merchant/pictures'

export interface Content {
  type: string
  body: string | Buffer
}
type Found = Content | undefined | Promise<Content | undefined>

const types: Record<string, string> = {
  css: 'text/css; charset=utf-8',
  gif: 'image/gif',
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  json: 'application/json; charset=utf-8',
}
const json = (value: unknown): Content => ({ type: types.json!, body: JSON.stringify(value) })
const file = async (...path: string[]): Promise<Content> => {
  const name = join(import.meta.dirname, ...path)
  return { type: types[name.split('.').at(-1)!]!, body: await readFile(name) }
}
/** A drawing fits every size that is asked for; a small copy has less on it. */
const picture = (_merchant: Merchant, name = '', width?: string): Found => {
  const found = pictureOf(name)
  return found && { type: 'image/svg+xml', body: found.svg(width ? Number(width) : undefined) }
}

/** The smallest document with a line of text. */
const document = (name: string): Content => ({
  type: 'application/pdf',
  body: `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 200]/Contents 4 0 R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>endobj
4 0 obj<</Length ${name.length + 34}>>stream
BT /F 18 Tf 30 100 Td (${name}) Tj ET
endstream endobj
trailer<</Root 1 0 R>>`,
})

const id = '([\\da-f]{8}(?:-[\\da-f]{4}){3}-[\\da-f]{12})'

/** What is served beside the client, by the beginning or the whole of its address. */
const contents: [address: RegExp, found: (merchant: Merchant, ...parts: string[]) => Found][] = [
  // The merchant's own style sheet and templates.
  [/^\/content\/demo\/override\.css$/, () => file('merchant/override.css')],
  [/^\/content\/demo\/assets\/template-custom\.min\.js$/, () => file('merchant/template-custom.js')],
  [/^\/content\/(assets\/(?:css\/img|datasets)\/[\w-]+\.\w+)$/, (_merchant, name = '') => file('../www/public', name)],

  // The content service, the media network with its sized copies, and the pictures packed into the phone app.
  [new RegExp(`^(?:/content)?/demo/content/image/${id}`), picture],
  [new RegExp(`^/medias/demo/${id}(?:/\\w+/(\\d+)x\\d+/)?`), picture],
  [new RegExp(`^/client/images/${id}`), picture],

  // The prepared catalogue.
  [new RegExp(`^/catalogue/demo/categories/${id}\\.json$`), (merchant, menu) => json(categoriesOf(merchant, menu!))],
  [
    new RegExp(`^/catalogue/demo/products/${id}\\.json$`),
    ({ products }, product = '') => products[product] && json(products[product]),
  ],
  [
    new RegExp(`^/catalogue/demo/products/${id}/(\\d+)\\.json$`),
    (merchant, divisionid = '', start) => {
      const batch = batchOf(merchant, { divisionid, start: Number(start) })
      return batch.count ? json(batch) : undefined
    },
  ],

  // The history of the client's versions, and the terms of use.
  [/^\/changelog\.json$/, () => file('../www/public/system/changelog/changelog.json')],
  [
    /^(?:\/demo)?\/assets\/pages\/public\/privacy-policy\/(en_CA|fr_CA)\.html$/,
    (_merchant, language) => file('merchant/terms', `${language}.html`),
  ],

  // The documents of an order.
  [/^\/demo\/modules\/orders\/attachment\/(.+)\.pdf$/, (_merchant, name = '') => document(name)],

  // What the code on a table stands for.
  [
    /^\/table\/(\d+)\/\d+$/,
    (_merchant, table) => {
      const data = { siteid: 'demo', branch: branchId('plateau'), type: 'login', id: table, location: `Table ${table}` }
      return json({ result: 'success', data })
    },
  ],
]

/** Nothing: the client itself may have a file there. */
export async function contentAt(merchant: Merchant, path: string): Promise<Content | undefined> {
  for (const [address, found] of contents) {
    const [match, ...parts] = address.exec(path) ?? []
    if (match !== undefined) return found(merchant, ...parts)
  }
  return undefined
}
