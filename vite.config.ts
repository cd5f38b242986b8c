import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { CodeSplittingNameFunction } from 'rolldown'
import { minifySync, transformSync } from 'rolldown/utils'
import { defineConfig, type Plugin, type UserConfig } from 'vite'
import { joinLocales } from './scripts/locales.ts'
import { logPlaces } from './scripts/logPlaces.ts'

const www = join(import.meta.dirname, 'www')

/** The table of texts as a script. Two files that disagree about a text stop no build: a test tells of them. */
function localesScript(): string {
  const { table, conflicts } = joinLocales()
  for (const conflict of conflicts) console.warn(`Two texts for ${conflict}`)
  return `var locales = ${JSON.stringify(table)}`
}

const themeFiles = (): string[] => readdirSync(join(www, 'themes')).filter((file) => /^theme-[\w-]+\.ts$/.test(file))

/** A script that stands by itself: whoever runs it hands it what it can't import. */
function plainScript(file: string, given: Record<string, unknown> = {}): string {
  const path = join(www, file)
  const { code, errors } = transformSync(path, readFileSync(path, 'utf8'), { sourcemap: false })
  if (errors.length) throw new Error(`${file}: ${errors[0]}`)
  const values = Object.entries(given).map(([name, value]) => `const ${name} = ${JSON.stringify(value)}\n`)
  return minifySync(path, `(() => {\n${values.join('')}${code.replace(/^export \{\s*\};?$/m, '')}\n})()`).code
}

/** The scripts beside the system bundle: the table of texts and one file per theme, under names that never change. */
function pageScripts(): Plugin {
  const scripts = (): Record<string, () => string> => ({
    'system/locales.js': localesScript,
    // Plain scripts, so that a merchant's theme can be written and loaded the same way.
    ...Object.fromEntries(
      themeFiles().map((file) => [`themes/${file.replace(/\.ts$/, '.min.js')}`, () => plainScript(`themes/${file}`)]),
    ),
  })
  return {
    name: 'page-scripts',
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const script = scripts()[(request.url ?? '').replace(/^\//, '').replace(/\?.*$/, '')]
        if (!script) return next()
        response.setHeader('content-type', 'text/javascript; charset=utf-8')
        response.end(script())
      })
    },
    generateBundle(_options, bundle) {
      for (const [fileName, source] of Object.entries(scripts()))
        this.emitFile({ type: 'asset', fileName, source: source() })
      const first = new Set<string>()
      const follow = (name: string): void => {
        const chunk = bundle[name]
        if (first.has(name) || chunk?.type !== 'chunk') return
        first.add(name)
        chunk.imports.forEach(follow)
      }
      for (const chunk of Object.values(bundle))
        if (chunk.type === 'chunk' && (chunk.isEntry || isLinkClient(chunk))) follow(chunk.fileName)
      const bytes = [...first].reduce((sum, name) => {
        const chunk = bundle[name]
        return sum + (chunk?.type === 'chunk' ? gzipSync(chunk.code, { level: 9 }).length : 0)
      }, 0)
      console.log(`JavaScript before the first screen: ${(bytes / 1000).toFixed(1)} KB gzipped`)
    },
    // The client of the server link is a file of its own, so that the page can say when it is missing. It runs as soon
    // as it is there, ahead of all else, and gets through to the server while the larger system script still loads.
    // What the first screen needs comes beside that script too.
    transformIndexHtml(html, { bundle = {} }) {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
      const client = chunks.find(isLinkClient)
      if (!client) return html
      const filesOf = (piece: string): string[] => {
        const { fileName, imports } = chunks.find(({ name }) => name === piece)!
        return [fileName, ...imports.filter((file) => !html.includes(file))]
      }
      const files = {
        menu: filesOf('menu'),
        start: filesOf('start'),
        datasets: readdirSync(join(www, 'public/datasets')),
      }
      const scripts = [
        `<script type="module" async fetchpriority="high" crossorigin src="./${client.fileName}"></script>`,
        `<script>${plainScript('core/headStart.ts', { files })}</script>`,
      ]
      return html.replace('<!--host-->', () => ['<!--host-->', ...scripts].join('\n    '))
    },
  }
}

const isLinkClient = (chunk: { moduleIds: string[] }): boolean =>
  chunk.moduleIds.some((id) => id.includes('/socket.io-client/'))

/** In one piece: made from its many modules, the client would share helpers with the system script and wait for it. */
const linkClient = join(import.meta.dirname, 'node_modules/socket.io-client/dist/socket.io.esm.min.js')

type Graph = Parameters<CodeSplittingNameFunction>[1]

/** All that some files bring with them, themselves included. */
function broughtBy(files: string[], graph: Graph): Set<string> {
  const brought = new Set(files.map((file) => join(www, `${file}.ts`)))
  for (const id of brought) for (const one of graph.getModuleInfo(id)?.importedIds ?? []) brought.add(one)
  return brought
}

/**
 * The piece in which a file loads: one large piece weighs less, and is there sooner, than many. The first one that brings
 * a file has it. What else there is stays by itself, or with the one screen that needs it.
 */
function pieces(): CodeSplittingNameFunction {
  let all: [string, Set<string>][] | undefined
  const find = (graph: Graph): [string, Set<string>][] => {
    const order = broughtBy(['_modules/cart/order'], graph)
    // The page of a product and that of the promotions show before there is an order.
    const pages = broughtBy(['_modules/customise/form/form', '_modules/promos/page'], graph)
    return [
      ['vimo', broughtBy(['core/main'], graph)],
      ['start', broughtBy(['_modules/home/startPage'], graph)],
      ['menu', broughtBy(['_modules/products/menu'], graph)],
      ['rules', new Set([...order].filter((id) => pages.has(id)))],
      ['order', order],
    ]
  }
  return (id, graph) => {
    all ??= find(graph)
    const name = all.find(([, brought]) => brought.has(id))?.[0] ?? null
    // Home shows the hours of branches too.
    return name === 'vimo' || /_modules.(cart|categories|customise|home|products|promos).|core.catalogue/.test(id)
      ? name
      : null
  }
}

const config: UserConfig = defineConfig({
  root: www,
  base: './',
  publicDir: 'public',
  plugins: [logPlaces(), pageScripts()],
  resolve: { alias: { 'socket.io-client': linkClient } },
  cacheDir: join(import.meta.dirname, '.cache/vite'),
  build: {
    outDir: process.env.OUT_DIR || join(import.meta.dirname, 'dist'),
    emptyOutDir: true,
    target: 'es2022',
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 1000,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        entryFileNames: 'system/vimo-[hash].js',
        codeSplitting: {
          includeDependenciesRecursively: false,
          groups: [{ name: pieces(), debugName: 'pieces' }],
        },
        chunkFileNames: 'system/[name]-[hash].js',
        assetFileNames: ({ names }) => `system/${/\.css$/.test(names[0] ?? '') ? 'vimo' : '[name]'}-[hash][extname]`,
      },
    },
  },
})

export default config
