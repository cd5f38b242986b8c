import { pathExists } from '../functions/arrays'
import { vimo } from '../vimo'

/** Calls what stands at a path under the root object with the element; nothing when no function stands there. */
export function callAt(path: string | undefined, element: HTMLElement): void {
  const steps = (path ?? '').replace(/^vimo\./, '').split('.')
  const name = steps.pop()!
  const owner = steps.length ? pathExists(vimo, steps.join('.')) : vimo
  const action = pathExists(owner, name)
  if (typeof action === 'function') action.call(owner, element)
}
