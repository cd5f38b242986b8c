import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    dist: string
  }
}

/** The browser tests run against the production build: the one named in DIST, else a fresh one of their own. */
export default async function setup(project: TestProject): Promise<(() => Promise<void>) | undefined> {
  const given = process.env.DIST || undefined
  const dist = given ?? (await mkdtemp(join(tmpdir(), 'vimo-dist-')))
  project.provide('dist', dist)
  if (given) return undefined
  await build({
    configFile: join(import.meta.dirname, '../vite.config.ts'),
    logLevel: 'error',
    build: { outDir: dist },
  }).catch(({ message }: Error) => {
    // The build's own error carries whole syntax trees, which take minutes to print.
    throw new Error(message)
  })
  return () => rm(dist, { recursive: true, force: true })
}
