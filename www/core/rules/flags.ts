/** An on/off value of the site options and of product records. */
export type Flag = '0' | '1'
/**
 * An on/off value of records with several writers: a text ("1", "0", "true", "false"), a number or a boolean, depending on who
 * wrote it last.
 */
export type Switch = string | number | boolean | null

/** Reads every form of an on/off value; a missing or empty one is off. */
export function isOn(value: unknown): boolean {
  return value === true || value === 1 || value === '1' || value === 'true'
}

/** True for a value that was given and says off: for what counts as on until somebody turns it off. */
export function isTurnedOff(value: unknown): boolean {
  return value !== undefined && value !== null && value !== '' && !isOn(value)
}

/** What the point of sale sets for the moment: a record, or the bare value in older messages. */
export type Override<Value> = Value | { value?: Value }

/** The value of an override, whichever of its two forms it has. */
export function overrideOf<Value extends string | number>(override: Override<Value> | undefined): Value | undefined {
  return typeof override === 'object' ? override?.value : override
}
