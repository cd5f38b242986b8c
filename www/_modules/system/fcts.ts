/** The address where an update is found: on the web, or a store's own. Any other would run or open something else. */
export const updateAddress = (address = ''): string => (/^(https|market|itms(-apps)?s?):/i.test(address) ? address : '')

/**
 * A version such as "3.9.1.23" as a number that grows with the version; the fourth part is the patch. Nothing for a
 * text that isn't a version.
 */
export function versionCode(version: string | undefined, patch: string | number = '0'): number | undefined {
  const [, major, minor, fix, own] = /^(\d+)\.(\d+)\.(\d+)(?:\.(\d+))?$/.exec(version ?? '') ?? []
  if (!major || !minor || !fix) return undefined
  return Number(major + minor.padStart(2, '0') + fix.padStart(2, '0') + String(own ?? patch).padStart(3, '0'))
}

/** Whether a newer version is out, and whether one of the versions up to it can't be passed over. */
export function updateOffer(
  installed: number | undefined,
  latest: number | undefined,
  mandatory: (number | undefined)[],
): 'mandatory' | 'optional' | undefined {
  if (!installed || !latest || installed >= latest) return undefined
  return mandatory.some((code) => code && code > installed && code <= latest) ? 'mandatory' : 'optional'
}
