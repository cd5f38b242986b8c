import { freeLine } from '../../core/firstScreen'
import { type Late, later } from '../../core/late'
import { runsAtOnce } from '../../core/parts'
import { vimo } from '../../core/vimo'
import { pause } from '../../core/wait'
import type { Statistics } from './services'

interface ErrorTracker {
  addMetadata(key: string, value: unknown): void
  removeMetadata(key: string): void
}
const errorTracker = (): ErrorTracker | undefined => (globalThis as { trackJs?: ErrorTracker }).trackJs

/** Reports to the analytics services. */
const stats = {
  /** Whether a service takes what it is told. None ever loses this state. */
  _status: { piwik: false, google: { analytics: false, tagManager: false }, facebook: false },

  /** The web statistics of the deployment, and those of the site, with their trackers once these have loaded. */
  _t: { g: { t: null }, s: { t: null } } as Record<'g' | 's', Statistics>,

  trackJS: {
    /** Pairs that go with every error that the error-tracking service records. */
    metadata: {
      add: (key: string, value: unknown): void => errorTracker()?.addMetadata(key, value),
      remove: (key: string): void => errorTracker()?.removeMetadata(key),
    },
  },
}

/** Customers see their first screen before anything is reported. Where this is blocked, nobody notices. */
const events: () => Promise<unknown> = runsAtOnce(async () => {
  await freeLine()
  return import('./events').catch(() => pause(60_000).then(events))
})

vimo.stats = vimo.modules.stats = later(stats, {}, events)

declare module '../../core/vimo' {
  /** What comes with the services. Events wait for it. */
  interface StatsModules {}
  interface Root {
    stats: typeof stats & Late<StatsModules>
  }
  interface Modules {
    stats: typeof stats & Late<StatsModules>
  }
}
