import { createHash } from 'node:crypto'

/** The id of a record: the same at every start, so that stored carts and addresses of pages stay good. */
export function id(kind: string, key: string): string {
  const hash = createHash('sha1').update(`${kind} ${key}`).digest('hex')
  return `${hash.slice(0, 8)}-${hash.slice(8, 12)}-4${hash.slice(13, 16)}-a${hash.slice(17, 20)}-${hash.slice(20, 32)}`
}
