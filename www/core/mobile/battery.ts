/** What the platform tells of its battery: the level from 0 to 1, the times in seconds. */
export interface BatteryStatus {
  charging: boolean
  level: number
  chargingTime: number
  dischargingTime: number
}
type Field = keyof BatteryStatus
type OneChange = { [Name in Field as `on${Capitalize<Name>}Change`]?: (value: BatteryStatus[Name]) => void }
export interface BatteryCallbacks extends OneChange {
  /** Called for the first reading and for every change. */
  onChange?: (status: Partial<BatteryStatus>) => void
}

type Platform = Navigator & { getBattery?: () => Promise<BatteryStatus & EventTarget> }

const fields: Field[] = ['charging', 'level', 'chargingTime', 'dischargingTime']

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
    const read = <Name extends Field>(field: Name): BatteryStatus[Name] => {
      const value = source[field]
      ;(status as BatteryStatus)[field] = value
      return value
    }
    fields.forEach(read)
    callbacks.onChange?.(status)
    for (const field of fields)
      source.addEventListener(`${field.toLowerCase()}change`, () => {
        const value = read(field)
        callbacks.onChange?.(status)
        const hear = callbacks[`on${field[0]!.toUpperCase()}${field.slice(1)}Change` as keyof OneChange]
        ;(hear as ((value: unknown) => void) | undefined)?.(value)
      })
  },
}
