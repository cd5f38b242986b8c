import { $ } from '../../core/dom'
import { fetchAfterwards } from '../../core/firstScreen'
import { usePart } from '../../core/parts'
import { routed } from '../../core/routed'
import { hasOptions } from '../../core/state'
import { vimo } from '../../core/vimo'
import { current } from './fcts'
import type { Downtime } from './protocol'

const recheck = 5000

const dialog = (): Promise<typeof import('./dialog')> => import('./dialog')
// A maintenance may take the files away that this page knows.
fetchAfterwards(dialog)

export const isAdmin = (): boolean => vimo.datas.user?.type === 'admin'
export const inProgress = (): Downtime | undefined => current(vimo.datas.options?.downtimes, vimo.Date.get().getTime())

/** Staff who may work during a downtime are told that there is one; everybody else waits. */
function show(): void {
  usePart(dialog, ({ showDialog, showNotice }) => {
    const now = inProgress()
    if (now) (isAdmin() ? showNotice : showDialog)(now)
  })
}

const downtime = {
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** Downtimes that came before the site options, which carry them from then on. */
  _early: undefined as SiteDowntimes | undefined,

  routeEvent: routed<'downtime'>({
    getDowntimes(downtimes) {
      // Nothing in place of the list says that there are none.
      downtime._early = downtimes || []
      downtime.check()
    },
    signinMaintOverride({ result }, message) {
      usePart(dialog, ({ showAnswer }) => showAnswer(result === 'success' ? undefined : String(result)))
      if (result !== 'success') return
      // Before anything else changes: it sees who was there, and forgets him.
      vimo.modules.signin.routeEvent({ ...message, module: 'signin', action: 'signin' })
      downtime.check()
    },
  }),

  /** Tells whether a downtime is in progress, and shows it; again every five seconds. */
  check(): boolean {
    clearTimeout(downtime.timer)
    downtime.timer = setTimeout(downtime.check, recheck)
    if (downtime._early && hasOptions()) {
      vimo.datas.options.downtimes = downtime._early
      downtime._early = undefined
    }
    const isOn = Boolean(inProgress())
    if (!isOn || isAdmin()) $('#downtimeModal').modal('hide')
    // What staff read isn't for whoever comes after them.
    if (!isAdmin()) $('#systemMessages .staticMsg.downtime').remove()
    if (isOn) show()
    return isOn
  },
}

type SiteDowntimes = NonNullable<typeof vimo.datas.options.downtimes>

vimo.modules.downtime = downtime

declare module '../../core/vimo' {
  interface Modules {
    downtime: typeof downtime
  }
}
