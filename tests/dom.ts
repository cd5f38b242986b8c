import type * as HappyDom from 'happy-dom'
import { version } from 'happy-dom/package.json'
import { type Environment, populateGlobal } from 'vitest/runtime'

/** The library in one file, which `bundleDom.ts` makes: to read its six hundred took each file of tests a second. */
export const bundle: URL = new URL(`../node_modules/.vite/happy-dom-${version}.mjs`, import.meta.url)

/** The page that unit tests find, as the library's own environment makes it. */
const dom: Environment = {
  name: 'dom',
  viteEnvironment: 'client',
  async setup(global) {
    const { GlobalWindow }: typeof HappyDom = await import(/* @vite-ignore */ bundle.href)
    const page = new GlobalWindow({
      url: 'http://localhost:3000',
      console: global.console,
      settings: { disableErrorCapturing: true },
    })
    const { keys, originals } = populateGlobal(global, page, {
      bindFunctions: true,
      additionalKeys: [
        'Request',
        'Response',
        'MessagePort',
        'fetch',
        'Headers',
        'AbortController',
        'AbortSignal',
        'URL',
        'URLSearchParams',
        'FormData',
      ],
    })
    return {
      async teardown() {
        await page.happyDOM.abort()
        page.close()
        for (const key of keys) delete global[key]
        for (const [key, value] of originals) global[key] = value
      },
    }
  },
}
export default dom
