import { packages } from './setup.mjs'

/** The client straight from its sources, and what starts the demo server that serves it. */
export async function openSources() {
  packages()
  const { createServer } = await import('vite')
  const vite = await createServer({
    configFile: new URL('../vite.config.ts', import.meta.url).pathname,
    server: { middlewareMode: true, hmr: false, ws: false },
    appType: 'custom',
    logLevel: 'warn',
  })
  const { startDemo } = await vite.ssrLoadModule(new URL('../demo/server.ts', import.meta.url).pathname)
  return { vite, start: (port) => startDemo({ port, vite }) }
}
