type Member = Record<string, ((message: unknown) => void) | undefined>

/**
 * How what a message names in a group of the root object takes it: by the method given; undefined when it has none.
 * The names come from outside, so that what every record inherits isn't reached.
 */
export function receiver(group: object, name: string, method: string): ((message: unknown) => void) | undefined {
  const member = Object.hasOwn(group, name) ? (group as Record<string, Member | undefined>)[name] : undefined
  return typeof member?.[method] === 'function' ? (message) => member[method]!(message) : undefined
}
