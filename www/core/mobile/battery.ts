/** What the platform tells of its battery: the level from 0 to 1, the times in seconds. */
export interface BatteryStatus {
  charging: boolean
  level: number
  chargingTime: number
  dischargingTime: number
}
type Field = keyof BatteryStatus
type OneChange = { [Name in Field as `on${Capitalize<Name>}Change`]?: (value: BatteryStatus[Name]) => void }
interface BatteryCallbacks extends OneChange {
  /** Called for the first reading and for every change. */
  onChange?: (status: Partial<BatteryStatus>) => void
}

type Platform = Navigator & { getBattery?: () => Promise<BatteryStatus & EventTarget> }

export interface BatteryWatcher {
  /** Empty until the first reading, and where the platform tells nothing. */
  _status: Partial<BatteryStatus>
  /** Watches the battery from now on. */
  _init(callbacks?: BatteryCallbacks): Promise<void>
}

export const battery: BatteryWatcher = {
  _status: {},

  async _init(callbacks = {}) {
    const source = await (navigator as Platform).getBattery?.().catch(() => undefined)
    if (!source) return
    const { _status: status } = battery
    const { onChange, onChargingChange, onLevelChange, onChargingTimeChange, onDischargingTimeChange } = callbacks
    const watch = <Name extends Field>(field: Name, hear?: (value: BatteryStatus[Name]) => void): void => {
      status[field] = source[field]
      source.addEventListener(`${field.toLowerCase()}change`, () => {
        const value = (status[field] = source[field])
        onChange?.(status)
        hear?.(value)
      })
    }
    watch('charging', onChargingChange)
    watch('level', onLevelChange)
    watch('chargingTime', onChargingTimeChange)
    watch('dischargingTime', onDischargingTimeChange)
    onChange?.(status)
  },
}
