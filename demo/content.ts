import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { batchOf, categoriesOf } from './answers/menu'
import type { Merchant } from './merchant'
import { pictureOf } from './merchant/pictures'

export interface Content {
  type: string
  body: string | Buffer
}

const json = (value: unknown): Content => ({ type: 'application/json', body: JSON.stringify(value) })

const client = join(import.meta.dirname, '../www/public')

/** What the merchant's own files are called, and where they lie. */
const files: Record<string, [type: string, file: string]> = {
  'override.css': ['text/css', 'override.css'],
  'assets/template-custom.min.js': ['text/javascript', 'template-custom.js'],
}

/**
 * The content network: pictures, the merchant's style sheet and templates, and the catalogue files, all at the
 * addresses that the client asks for. Nothing: no such file.
 */
export async function contentAt(merchant: Merchant, path: string): Promise<Content | undefined> {
  const own = /^\/content\/demo\/(.+)$/.exec(path)
  const file = own && files[own[1]!]
  if (file) return { type: file[0], body: await readFile(join(import.meta.dirname, 'merchant', file[1])) }

  const shared = /^\/content\/(assets\/css\/img\/[\w-]+\.gif)$/.exec(path)
  if (shared) return { type: 'image/gif', body: await readFile(join(client, shared[1]!)) }

  // What the ordering server serves beside the client: the history of its versions and the terms of use.
  if (path === '/changelog.json')
    return { type: 'application/json', body: await readFile(join(client, 'system/changelog/changelog.json')) }
  const terms = /^(?:\/demo)?\/assets\/pages\/public\/privacy-policy\/(en_CA|fr_CA)\.html$/.exec(path)
  if (terms)
    return {
      type: 'text/html; charset=utf-8',
      body: await readFile(join(import.meta.dirname, `merchant/terms/${terms[1]}.html`)),
    }

  // The content service, the media network with its sized copies, and the pictures packed into the phone app.
  const picture = /^(?:\/content)?\/demo\/content\/image\/|^\/medias\/demo\/|^\/client\/images\//.test(path)
  if (picture) {
    const id = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/.exec(path)?.[0]
    const found = id && pictureOf(id)
    // A drawing fits every size.
    return found ? { type: 'image/svg+xml', body: found.svg() } : undefined
  }

  const catalogue = /^\/catalogue\/demo\/(categories|products)\/([\da-f-]{36})(?:\/(\d+))?\.json$/.exec(path)
  if (!catalogue) return undefined
  const [, kind, id = '', start] = catalogue
  if (kind === 'categories') return json(categoriesOf(merchant))
  if (start === undefined) return merchant.products[id] && json(merchant.products[id])
  const batch = batchOf(merchant, { divisionid: id, start: Number(start) })
  return batch.count ? json(batch) : undefined
}
