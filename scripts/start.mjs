// npm start: the client with the demo ordering server, straight from the sources.
import { packages } from './setup.mjs'

packages()
const { createServer } = await import('vite')
const vite = await createServer({
  configFile: new URL('../vite.config.ts', import.meta.url).pathname,
  server: { middlewareMode: true, hmr: false, ws: false },
  appType: 'custom',
  logLevel: 'warn',
})
const { startDemo } = await vite.ssrLoadModule(new URL('../demo/server.ts', import.meta.url).pathname)
const port = Number(process.env.PORT ?? 8080)
try {
  const demo = await startDemo({ port, vite })
  console.log(`The client is at ${demo.url}`)
} catch (error) {
  if (error.code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken. Another one: PORT=${port + 1} npm start`)
  process.exit(1)
}
