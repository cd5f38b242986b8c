/** The templates by their dotted key. Each template file adds its own group. */
export interface TemplateTree {}

const host = globalThis as typeof globalThis & { template?: TemplateTree }

/**
 * The global tree of template functions, each of which returns Mustache text. Always call a template through the
 * tree, at the moment it is first needed, so that a theme's or a merchant's replacement wins.
 */
export const template: TemplateTree = (host.template ??= {} as TemplateTree)

/**
 * Puts a group of templates into the tree. What a theme or a merchant's script has already put there stays, so a
 * template file that loads late can't undo a replacement.
 */
export function addTemplates<Key extends keyof TemplateTree>(key: Key, group: TemplateTree[Key]): void {
  fill(template as Record<string, unknown>, key, group)
}

function fill(target: Record<string, unknown>, key: string, value: unknown): void {
  const present = target[key]
  if (present === undefined) target[key] = value
  else if (isGroup(present) && isGroup(value)) for (const name of Object.keys(value)) fill(present, name, value[name])
}

function isGroup(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}
