import { join } from 'node:path'
import type { Plugin } from 'vite'

const wrapper = join(import.meta.dirname, '../www/core/fetched.ts')

/** Has the built client import its later files by `importFetched`. */
export function importFetched(): Plugin {
  const scripts = new Set<string>()
  return {
    name: 'import-fetched',
    apply: 'build',
    enforce: 'pre',
    config: () => ({
      build: {
        modulePreload: {
          polyfill: false,
          // A file that needs no other one isn't named by itself.
          resolveDependencies: (file, others) => (others.length || !scripts.has(file) ? others : [file]),
        },
      },
    }),
    load: {
      filter: { id: /^\0vite\/preload-helper\.js$/ },
      handler: () => `export { importFetched as __vitePreload } from ${JSON.stringify(wrapper)}`,
    },
    generateBundle(_options, bundle) {
      // What holds nothing but styles is left out of the build later.
      const isSheet = (id: string): boolean => id.endsWith('.scss')
      for (const file of Object.values(bundle))
        if (file.type === 'chunk' && !file.moduleIds.every(isSheet)) scripts.add(file.fileName)
    },
  }
}
