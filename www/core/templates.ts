import { put, standIn } from './late'
import { fill } from './templates/fill'
import { parse } from './templates/parse'
import { replacing } from './templates/replaced'
import { vimo } from './vimo'

/** The templates by their dotted key. Each template file adds its own group. */
export interface TemplateTree {
  /** The theme registry by theme name. */
  _themes: Record<string, Theme>
  /** A merchant's overrides have run, or trying to load them has ended. */
  _customLoaded?: boolean
}

/** What a theme switches on or off in the base page, and the style classes of its columns. */
export interface Theme {
  name: string
  extras: {
    /** Main column, sidebar and categories bar stand in an element `contentWrap`. */
    contentWrap?: boolean
    products?: { images?: { beforeTitle?: boolean } }
    /** The categories stand in a full-width bar above the content. */
    catsAboveAll?: boolean
    /** The footer holds the categories too. */
    footerNav?: boolean
    logoInCategories?: boolean
    noCategories?: boolean
    noSidebar?: boolean
  }
  settings: {
    elements: {
      contentWrap: { classes: string }
      Pane_Content: { classes: string }
      Pane_Categories: { classes: string }
      paneCategoriesWrapper: { classes: string }
      vimoSidebar: { classes: string }
      /** The button of the floating cart stays on large screens too. */
      floatCart?: { always?: boolean }
    }
  }
}

/** Some members of a group: a group may be spread over several files. */
type Part<Value> = Value extends (...args: never[]) => unknown ? Value : { [Key in keyof Value]?: Part<Value[Key]> }

/** A template ready to be filled with a record. */
export type Compiled = (view?: object) => string
/** Compiled templates by key. An empty text counts as not compiled yet. */
export interface TemplateCache {
  [key: string]: Compiled | '' | TemplateCache | undefined
}

declare module './vimo' {
  interface Datas {
    tpls: TemplateCache & { downtime?: TemplateCache }
  }
}

/**
 * The tree of template functions, each of which returns Mustache text. Always call a template through the tree, at
 * the moment it is first needed, so that a theme's or a merchant's replacement wins.
 */
export const template: TemplateTree = { _themes: {} } as TemplateTree

/**
 * Puts a group of templates into the tree. What a theme or a merchant's script has already put there stays, so a
 * template file that loads late can't undo a replacement.
 */
export function addTemplates<Key extends keyof TemplateTree>(key: Key, group: Part<TemplateTree[Key]>): void {
  put(template as unknown as Group, key, group)
}

type Group = Record<string, unknown>
const isGroup = (value: unknown): value is Group => typeof value === 'object' && value !== null

const groups = new WeakMap<object, Group>()

/**
 * The tree as themes' and merchants' scripts see it, the global `template`. They run before the template files of the
 * rarer screens have loaded: what is missing can be replaced and wrapped like all else.
 */
function open(group: Group, path = ''): Group {
  const view = new Proxy(group, {
    get(_, name) {
      const present = Reflect.get(group, name)
      // Names that begin with "_" hold no templates: what a theme's record lacks has to read as absent.
      if (typeof name === 'symbol' || name.startsWith('_')) return present
      return isGroup(present) ? open(present, `${path}${name}.`) : (present ?? standIn(group, name))
    },
    set(_, name, value) {
      const given = groups.get(value) ?? value
      const isNamed = typeof name === 'string'
      return Reflect.set(group, name, isNamed ? replacing(group[name], given, group, name, path + name) : given)
    },
  })
  groups.set(view, group)
  return view
}

Object.assign(globalThis, { template: open(template as unknown as Group) })

export function compile(text: string): Compiled {
  let parts: ReturnType<typeof parse> | undefined
  return (view = {}) => fill((parts ??= parse(text)), { view })
}

/**
 * Fills a template with a record. The text is built and compiled at the first use only and then kept under the key:
 * `render('nav', () => template.system.nav.layout(), view)`.
 */
export function render(key: string, text: () => string, view?: object, cache: TemplateCache = tpls()): string {
  const kept = cache[key]
  const compiled = typeof kept === 'function' ? kept : (cache[key] = compile(text()))
  return compiled(view)
}

const tpls = (): TemplateCache => (vimo.datas.tpls ??= {})
