// @vitest-environment node
import { expect, test } from 'vitest'

// The ordering server runs the rules too, where there is neither a page nor the client's root object.
// A busy machine takes its time to load them all.
test('every rule module loads without a page and leaves no global', { timeout: 60_000 }, async () => {
  const before = new Set(Object.getOwnPropertyNames(globalThis))
  expect(before).not.toContain('document')
  const modules = Object.values(
    import.meta.glob(['../../_modules/**/fcts.ts', '../../_modules/**/rules/*.ts', './*.ts', '!**/*.test.ts']),
  )
  expect(modules.length).toBeGreaterThan(2)
  for (const load of modules) await load()
  expect(Object.getOwnPropertyNames(globalThis).filter((name) => !before.has(name))).toEqual([])
})
