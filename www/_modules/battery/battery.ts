import type { BatteryStatus } from '../../core/mobile/battery'
import { usePart } from '../../core/parts'
import { isKiosk } from '../../core/state'
import { vimo } from '../../core/vimo'
import type { Alarm } from './alarm'

/** The battery of a kiosk: its mark in the navigation bar and the alarm of a kiosk that nobody has plugged in. */
const battery = {
  /** Watches the battery; its status goes with error reports everywhere. */
  init(): void {
    void vimo.mobile.battery._init({ onChange: (status) => vimo.battery.changed(status) })
    if (!isKiosk()) return
    usePart(
      () => import('./alarm'),
      ({ alarm }) => {
        Object.assign(vimo.battery, alarm)
        vimo.battery.changed()
      },
    )
  },

  /** Shows a status, or the latest one, and starts or ends the alarm. Nothing until the alarm has joined, on a kiosk. */
  changed(_status?: Partial<BatteryStatus>): void {},
}

vimo.battery = battery

declare module '../../core/vimo' {
  interface Root {
    battery: typeof battery & Partial<Alarm>
  }
}
