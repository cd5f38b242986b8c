import { afterPictures } from '../firstScreen'
import { standIn } from '../late'
import { vimo } from '../vimo'
import { parse } from './parse'

type Group = Record<string, unknown>
type Template = (...given: unknown[]) => unknown
const isGroup = (value: unknown): value is Group => typeof value === 'object' && value !== null

const told = new Set<string>()

/** Names the template at fault, once, to whoever looks after the merchant's site. */
function tell(path: string, error: unknown): void {
  const fault = `The site's own template "${path}" isn't used: ${error instanceof Error ? error.message : error}`
  if (told.has(fault)) return
  vimo.log('E', fault)
  afterPictures(() => vimo._sendErrorTrackingInfos(fault, error, { noScreenShot: true }))
  // Last: one that calls itself leaves no room for these steps at first.
  told.add(fault)
}

/**
 * What a theme's or a merchant's script puts into the tree of templates. Where a template of theirs fails, or leaves a section
 * open, the one that it has replaced shows; one that gives nothing draws nothing. A group keeps the members that theirs lacks.
 */
export function replacing(present: unknown, given: unknown, holder: Group, name: string, path: string): unknown {
  if (given === present || name.startsWith('_')) return given
  if (isGroup(given)) {
    const own = isGroup(present) ? present : {}
    for (const key of Object.keys(given)) given[key] = replacing(own[key], given[key], given, key, `${path}.${key}`)
    return Object.assign(given, { ...own, ...given })
  }
  const own = typeof present === 'function' ? present : standIn(holder, name)
  if (given === own) return given
  // A text in place of the function that returns it means the same.
  return new Proxy(typeof given === 'function' ? (given as Template) : () => given, {
    apply(template, self, values) {
      try {
        const text = Reflect.apply(template, self, values) ?? ''
        if (typeof text === 'string') parse(text)
        return text
      } catch (error) {
        tell(path, error)
        return Reflect.apply(own as Template, self, values)
      }
    },
  })
}
