import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { extname, join, normalize } from 'node:path'
import type { ViteDevServer } from 'vite'
import { answersOf } from './answers'
import { type Link, openLink } from './link'
import { type Merchant, openMerchant } from './merchant'
import { hostScripts, type Setting, settings } from './pages'
import { portOf } from './port'

export interface DemoOptions {
  port?: number
  /** Serves the client from its sources. */
  vite?: ViteDevServer
  /** Serves the client from this build. */
  dist?: string
}

/** The running demo server, with its merchant and what tests need to watch and steer the link. */
export interface Demo extends Link {
  url: string
  merchant: Merchant
  stop: () => Promise<void>
}

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.webp': 'image/webp',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
}

/** Starts the demo ordering server, with the client from its sources (`vite`) or from a build (`dist`). */
export async function startDemo(options: DemoOptions = {}): Promise<Demo> {
  const merchant = openMerchant()
  const server = createServer((request, response) => {
    serve(options, request, response).catch((error: Error) => {
      response.statusCode = 500
      response.end(error.message)
    })
  })
  const port = portOf(server, options.port)
  const link: Link = openLink(
    port,
    answersOf(merchant, () => link.now()),
  )
  await port.open()
  return Object.assign(link, { url: `http://localhost:${port.number}`, merchant, stop: port.close })
}

async function serve({ vite, dist }: DemoOptions, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const path = decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname)
  const name = path.replace(/^\/|\/$/g, '')
  // Pages have names without an ending; the site's own id serves its web site.
  const setting: Setting | undefined = name === '' || name === 'demo' ? 'web' : settings.find((one) => one === name)
  if (setting) {
    const folder = vite ? vite.config.root : dist!
    const html = (await readFile(join(folder, 'index.html'), 'utf8')).replace('<!--host-->', hostScripts(setting))
    response.setHeader('content-type', types['.html']!)
    response.end(vite ? await vite.transformIndexHtml('/index.html', html) : html)
  } else if (vite) {
    vite.middlewares(request, response, () => notFound(response))
  } else {
    const file = normalize(join(dist!, path))
    const content = file.startsWith(normalize(dist!)) ? await readFile(file).catch(() => undefined) : undefined
    if (!content) return notFound(response)
    response.setHeader('content-type', types[extname(file)] ?? 'application/octet-stream')
    response.end(content)
  }
}

function notFound(response: ServerResponse): void {
  response.statusCode = 404
  response.end('Not found')
}
