/** A store of texts that outlives the page. */
interface Store {
  getItem: (key: string) => string | null
  setItem: (key: string, value: string) => void
  removeItem: (key: string) => void
  /** The short names, which merchants' scripts use too. */
  get: (key: string) => string | null
  set: (key: string, value: string) => void
}

/**
 * Opens the persistent store of that name. Where the browser refuses to keep anything (a private window, a frame on
 * another site, a full disk), texts are kept for the life of the page.
 */
export function openStore(name: string): Store {
  const memory = new Map<string, string>()
  const attempt = <Result>(use: (store: Storage) => Result): Result | null => {
    try {
      return use(localStorage)
    } catch {
      return null
    }
  }
  const get = (key: string): string | null => memory.get(key) ?? attempt((store) => store.getItem(`${name}/${key}`))
  const set = (key: string, value: string): void => {
    memory.delete(key)
    const path = `${name}/${key}`
    const kept = attempt((store) => {
      if (store.getItem(path) !== value) store.setItem(path, value)
      return true
    })
    if (kept) return
    memory.set(key, value)
    // What is stored is out of date: a session that has ended must not be there for the next visitor.
    attempt((store) => store.removeItem(path))
  }
  return {
    get,
    set,
    getItem: get,
    setItem: set,
    removeItem(key) {
      memory.delete(key)
      attempt((store) => store.removeItem(`${name}/${key}`))
    },
  }
}

declare module './vimo' {
  interface Root {
    /** The site's persistent store; absent until the first start-up stage has run. */
    storage: Store
  }
}
