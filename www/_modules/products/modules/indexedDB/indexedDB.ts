import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'

let database: IDBDatabase | undefined
let isAsked = false

/** The browser's database of the menu. No product is kept in there so far; a host page may put an index of its own in place. */
export const idxDB = {
  /** Opens the database, once. Without one the menu does as well. */
  init(): void {
    if (isAsked) return
    isAsked = true
    // A browser that keeps nothing may refuse even to be asked.
    try {
      const opening = indexedDB.open(`vimo-db-${vimo.cfg.site.id}`, 1)
      opening.onupgradeneeded = () => {
        for (const name of ['products', 'divisions']) opening.result.createObjectStore(name, { keyPath: 'id' })
      }
      opening.onsuccess = () => {
        database = opening.result
      }
    } catch {}
  },

  list: {
    /** The kept products of a category; null while there is no database. */
    get(
      _query: { clientid: string; divisionid: string },
      cback: (answer: { result: 'success'; items: ProductRecord[] } | null) => void,
    ): void {
      cback(database ? { result: 'success', items: [] } : null)
    },
    insert(product: ProductRecord): void {
      vimo.log('D', `Not kept in the browser's database: ${product.defaultname}`)
    },
  },
}
