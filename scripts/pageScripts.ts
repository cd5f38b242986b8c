import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { type OutputBundle, type OutputChunk, rolldown } from 'rolldown'
import { minifySync, transformSync } from 'rolldown/utils'
import type { Plugin } from 'vite'
import { joinLocales, namedIn, readTexts, settable, textsNamed } from './locales.ts'

const www = join(import.meta.dirname, '../www')

/** The table of texts as a script. Two files that disagree about a text stop no build: a test tells of them. */
function localesScript(): string {
  const { table, conflicts } = joinLocales()
  for (const conflict of conflicts) console.warn(`Two texts for ${conflict}`)
  return `var locales = ${JSON.stringify(table)}`
}

const themeFiles = (): string[] => readdirSync(join(www, 'themes')).filter((file) => /^theme-[\w-]+\.ts$/.test(file))

/** A theme is a plain script of its own, so that a merchant's theme can be written and loaded the same way. */
function themeScript(file: string): string {
  const path = join(www, 'themes', file)
  const { code, errors } = transformSync(path, readFileSync(path, 'utf8'), { sourcemap: false })
  if (errors.length) throw new Error(`${file}: ${errors[0]}`)
  return minifySync(path, `(() => {\n${code.replace(/^export \{\s*\};?$/m, '')}\n})()`).code
}

/** Scripts whose names never change. */
const fixedScripts = (): Record<string, () => string> => ({
  'system/locales.js': localesScript,
  ...Object.fromEntries(
    themeFiles().map((file) => [`themes/${file.replace(/\.ts$/, '.min.js')}`, () => themeScript(file)]),
  ),
})

const chunksOf = (bundle: OutputBundle): OutputChunk[] => Object.values(bundle).filter((file) => file.type === 'chunk')
const isLinkClient = ({ moduleIds }: OutputChunk): boolean => moduleIds.some((id) => id.includes('/socket.io-client/'))

/**
 * A file that loads late and has gone into a larger piece without its style sheet: the sheet would be all that is left of it.
 */
function expectWhole({ facadeModuleId: file, isDynamicEntry, moduleIds }: OutputChunk): void {
  const isSheet = (id: string): boolean => id.endsWith('.scss')
  if (isDynamicEntry && file && !isSheet(file) && moduleIds.length && moduleIds.every(isSheet))
    throw new Error(`${file} never runs: vite.config.ts has to put its style sheet into the same piece`)
}

/** A piece of the client with all that it can't run without. */
function withImports(pieces: OutputChunk[], bundle: OutputBundle): OutputChunk[] {
  const found = new Set(pieces)
  for (const { imports } of found)
    for (const name of imports) if (bundle[name]?.type === 'chunk') found.add(bundle[name])
  return [...found]
}

/** The file with the styles of the later screens. */
const laterStyles = (bundle: OutputBundle): string =>
  Object.values(bundle).find((file) => file.type === 'asset' && file.originalFileNames.includes('styles/rest.scss'))!
    .fileName

/** Puts their sheet behind the first one, where the build has put that: of two rules with equal weight the later one wins. */
function withLaterStyles(html: string, file: string): string {
  const [sheet] = /\n *<link id="restOfStyles".*/.exec(html)!
  return html
    .replace(sheet, '')
    .replace(/<link rel="stylesheet".*/, `$&${sheet.replace('./styles/rest.scss', `./${file}`)}`)
}

/** The script in the head of the page, with what only the build knows. */
async function headScript(files: object): Promise<string> {
  const build = await rolldown({
    input: join(www, 'core/headStart.ts'),
    transform: { define: { files: JSON.stringify(files) } },
  })
  const { output } = await build.generate({ format: 'iife', minify: true })
  return output[0].code.trim()
}

/** What the page loads beside the system script: the texts, the themes, and in its head what the first screen needs. */
export function pageScripts(): Plugin {
  /** The files with the texts of the first screens, by language. */
  const texts: Record<string, string> = {}
  return {
    name: 'page-scripts',
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const script = fixedScripts()[(request.url ?? '').replace(/^\//, '').replace(/\?.*$/, '')]
        if (!script) return next()
        response.setHeader('content-type', 'text/javascript; charset=utf-8')
        response.end(script())
      })
    },

    generateBundle(_options, bundle) {
      for (const [fileName, source] of Object.entries(fixedScripts()))
        this.emitFile({ type: 'asset', fileName, source: source() })
      const chunks = chunksOf(bundle)
      for (const chunk of chunks) expectWhole(chunk)
      const first = withImports(
        chunks.filter((chunk) => chunk.isEntry || isLinkClient(chunk)),
        bundle,
      )
      const bytes = first.reduce((sum, { code }) => sum + gzipSync(code, { level: 9 }).length, 0)
      console.log(`JavaScript before the first screen: ${(bytes / 1000).toFixed(1)} KB gzipped`)

      const screens = chunks.filter(({ name }) => ['dishes', 'menu', 'start'].includes(name))
      const sources = [...first, ...screens].map(({ code }) => code)
      const names = namedIn([readFileSync(join(www, 'index.html'), 'utf8'), ...sources].join('\n'))
      for (const language of ['en_CA', 'fr_CA']) {
        const table = JSON.stringify(textsNamed(names, language))
        const source = `var firstTexts = ${table}, locales = (${settable})(firstTexts, ${readTexts})`
        const file = this.emitFile({ type: 'asset', name: `texts-${language}.js`, source })
        texts[language] = this.getFileName(file)
      }
    },

    // The client of the server link is a file of its own, so that the page can say when it is missing. It runs as soon
    // as it is there, ahead of all else, and gets through to the server while the larger system script still loads.
    async transformIndexHtml(html, { bundle = {} }) {
      const chunks = chunksOf(bundle as OutputBundle)
      const client = chunks.find(isLinkClient)
      if (!client) return html
      const filesOf = (piece: string): string[] =>
        withImports(
          chunks.filter(({ name }) => name === piece),
          bundle as OutputBundle,
        )
          .map(({ fileName }) => fileName)
          .filter((file) => !html.includes(file))
      const menu = filesOf('dishes')
      const styles = laterStyles(bundle as OutputBundle)
      const head = await headScript({
        system: /system.vimo-[\w-]+\.js/.exec(html)![0],
        screens: { menu, start: filesOf('start') },
        actions: filesOf('menu').filter((file) => !menu.includes(file)),
        styles,
        texts,
        datasets: readdirSync(join(www, 'public/datasets')),
      })
      const script = `<script type="module" async fetchpriority="high" crossorigin src="./${client.fileName}"></script>`
      return withLaterStyles(html, styles)
        .replace('<!--host-->', `$&\n    ${script}`)
        .replace(/<script[^>]* src=".\/system\/locales.js"><\/script>/, () => `<script>${head}</script>`)
    },
  }
}
