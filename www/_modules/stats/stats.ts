import { vimo } from '../../core/vimo'

/** Reports to the analytics services. What is optional joins with the services themselves. */
export interface Stats {
  _init?(): void
  track?: { page(): void; account: { signin(id?: string): void; signout(): void } }
  trackJS: {
    /** Pairs that go with every error that the error-tracking service records. */
    metadata: { add(key: string, value: unknown): void; remove(key: string): void }
  }
}

interface Tracker {
  addMetadata(key: string, value: unknown): void
  removeMetadata(key: string): void
}
const tracker = (): Tracker | undefined => (globalThis as { trackJs?: Tracker }).trackJs

const stats: Stats = {
  trackJS: {
    metadata: {
      add: (key, value) => tracker()?.addMetadata(key, value),
      remove: (key) => tracker()?.removeMetadata(key),
    },
  },
}

vimo.stats = stats
vimo.modules.stats = stats

declare module '../../core/vimo' {
  interface Root {
    stats: Stats
  }
  interface Modules {
    stats: Stats
  }
}
