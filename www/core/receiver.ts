import { tellingMyself } from './parts'
import { vimo } from './vimo'

type Member = Record<string, ((message: unknown) => unknown) | undefined>

/**
 * How what a message names in a group of the root object takes it: by the method given; undefined when it has none.
 * The names come from outside, so that what every record inherits isn't reached.
 */
export function receiver(group: object, name: string, method: string): ((message: unknown) => void) | undefined {
  const member = Object.hasOwn(group, name) ? (group as Record<string, Member | undefined>)[name] : undefined
  if (typeof member?.[method] !== 'function') return undefined
  return (message) => {
    // The receiver's file may still have to be fetched, and the customer has asked for nothing.
    const taken = tellingMyself(() => member[method]!(message))
    if (taken instanceof Promise)
      taken.catch((error: Error) => vimo.log('E', `${name}.${method} could not take a message: ${error.message}`))
  }
}
