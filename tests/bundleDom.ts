import { existsSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { bundle } from './dom'

/** Puts the library that stands for a page into one file, once for each of its versions. */
export default async function setup(): Promise<void> {
  const file = fileURLToPath(bundle)
  if (existsSync(file)) return
  await build({
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true },
    build: {
      ssr: join(import.meta.dirname, '../node_modules/happy-dom/lib/index.js'),
      outDir: dirname(file),
      emptyOutDir: false,
      target: 'node20',
      rolldownOptions: { output: { entryFileNames: basename(file) } },
    },
  })
}
