import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { addTemplates, render, type TemplateTree, template } from './templates'

type Loose = Record<string, { [name: string]: Loose[string] } & ((...given: unknown[]) => string)>
const tree = template as unknown as Loose
/** What a theme's or a merchant's script sees. */
const global = (globalThis as unknown as { template: Loose }).template
const add = (key: string, group: unknown): void => addTemplates(key as keyof TemplateTree, group as never)

test('a replacement wins over the template file, whichever loads first', () => {
  add('early', { list: () => 'own', row: () => 'own' })
  global.early!.list = (() => 'merchant') as never
  add('early', { list: () => 'again', more: () => 'own' })
  expect([tree.early!.list!(), tree.early!.row!(), tree.early!.more!()]).toEqual(['merchant', 'own', 'own'])

  // The group's file hasn't loaded yet, nor has the one around it.
  global.late!.page!.header = (() => 'merchant') as never
  global.cautious = global.cautious || ({} as never)
  global.cautious.title = (() => 'merchant') as never
  expect(tree.untouched).toBeUndefined()
  void global.untouched!.page
  expect(tree.untouched).toBeUndefined()

  add('late', { page: { header: () => 'own', body: () => `own, below ${tree.late!.page!.header!()}` } })
  add('cautious', { title: () => 'own', text: () => 'own' })
  add('untouched', { page: () => 'own' })
  expect(tree.late!.page!.body!()).toBe('own, below merchant')
  expect([tree.cautious!.title!(), tree.cautious!.text!()]).toEqual(['merchant', 'own'])
  expect(global.untouched!.page!()).toBe('own')

  Object.assign(global._themes!, { plain: { extras: {} } })
  expect(global._themes!.plain!.extras!.footerNav).toBeUndefined()
})

test('a script can wrap a template whose file loads later', () => {
  const { hours } = global.dialogs!.main!
  global.dialogs!.main!.hours = ((...given) => `${hours!.apply(null, given)}, and more`) as Loose[string]
  const { row } = global.dialogs!
  global.dialogs!.row = (() => `<${row!()}>`) as Loose[string]
  add('dialogs', { main: { hours: (day = '') => `own ${day}`, other: () => 'own' } })
  add('dialogs', { row: () => 'row' })
  expect(tree.dialogs!.main!.hours!('Monday')).toBe('own Monday, and more')
  expect(tree.dialogs!.row!()).toBe('<row>')
  const again = global.dialogs!.main!.hours!
  global.dialogs!.main!.hours = (() => `${again()}!`) as Loose[string]
  expect(tree.dialogs!.main!.hours!()).toBe('own , and more!')
})

test('a template is built and compiled once and filled at every use', () => {
  const cache = { base: '' as const }
  let built = 0
  const text = (): string => {
    built++
    return '{{name}}{{#tags}} {{.}}{{/tags}}'
  }
  expect(render('base', text, { name: '<b>', tags: ['a', 'b'] }, cache)).toBe('&lt;b&gt; a b')
  expect(render('base', text, {}, cache)).toBe('')
  expect(built).toBe(1)
})

test('no two templates are kept under one key: whichever is used first would show in place of the other', () => {
  const client = join(import.meta.dirname, '..')
  const files = readdirSync(client, { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!test)\.ts$/.test(file))
  const kept = new Map<string, Set<string>>()
  for (const file of files)
    for (const [, key, name] of readFileSync(join(client, file), 'utf8').matchAll(
      /\brender\(\s*'(\w+)',\s*\(\) =>\s*([\w.]+)\(/g,
    ))
      kept.set(key!, (kept.get(key!) ?? new Set()).add(name!))
  expect(kept.size).toBeGreaterThan(50)
  expect([...kept].filter(([, names]) => names.size > 1)).toEqual([])
})
