import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { extname, join, normalize } from 'node:path'
import type { ViteDevServer } from 'vite'
import { answersOf } from './answers'
import { contentAt } from './content'
import { deviceContentAt } from './devices'
import { fieldsPage } from './fields'
import { hostContentAt } from './host'
import { type Link, openLink } from './link'
import { type Merchant, openMerchant } from './merchant'
import { hostScripts, type Setting, settings, standIn } from './pages'
import { isOwnPage, portOf } from './port'
import { haveServices, serviceContentAt, servicesScript } from './services'

interface DemoOptions {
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
  // Whoever tries the client out sees on the workbench what the services hear.
  if (options.vite) haveServices(merchant)
  const server = createServer((request, response) => {
    serve(options, demo, request, response).catch((error: Error) => {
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
  const demo: Demo = Object.assign(link, { url: `http://${port.host}:${port.number}`, merchant, stop: port.close })
  return demo
}

async function serve(
  { vite, dist }: DemoOptions,
  demo: Demo,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  // A proxy may announce a body and not pass it on: the next request would be taken for it.
  if (request.headers['content-length']) response.setHeader('connection', 'close')
  const address = new URL(request.url ?? '/', 'http://localhost')
  const { restaurant } = demo.merchant
  // Its files lie under the id of its site.
  const path = decodeURIComponent(address.pathname).replace(restaurant ? `/${restaurant}/` : '/demo/', '/demo/')
  const answer = (type: string, body: string | Buffer): void => {
    response.setHeader('content-type', type)
    response.end(body)
  }
  if (path.startsWith('/host/') && !isOwnPage(request.headers)) return notFound(response)
  const content =
    (await hostContentAt(demo, path)) ??
    (await serviceContentAt(demo.merchant, request)) ??
    (await deviceContentAt(path)) ??
    (await contentAt(demo.merchant, path))
  const menu = /^\/catalogue\/demo\/(categories|products|products\/[^/]+)\/[^/]+\.json$/.exec(path)?.[1]
  if (content && menu && demo.treat) {
    const message = menu === 'products' ? 'products/file' : `${menu.split('/')[0]}/get`
    return answer(content.type, JSON.stringify(demo.treat(message, JSON.parse(String(content.body)))))
  }
  if (content) return answer(content.type, content.body)

  const name = path.replace(/^\/|\/$/g, '')
  // Pages have names without an ending; the site's own id serves its web site.
  const setting: Setting | undefined = ['', 'demo', 'fields'].includes(name)
    ? 'web'
    : settings.find((one) => one === name)
  if (setting) {
    response.setHeader('content-security-policy', "frame-ancestors 'self'")
    const folder = vite ? vite.config.root : dist!
    const site = siteScript(demo.merchant)
    const services = demo.merchant.options.analytics && setting !== 'staging' ? servicesScript : ''
    const host = hostScripts(setting, address.searchParams) + site + services + (name === 'fields' ? fieldsPage() : '')
    const html = (await readFile(join(folder, 'index.html'), 'utf8')).replace('<!--host-->', () => host)
    return answer(types['.html']!, vite ? await vite.transformIndexHtml('/index.html', html) : html)
  }
  if (vite && path === '/@vite/client') return answer(types['.js']!, standIn('styles.js'))
  if (vite) return vite.middlewares(request, response, () => notFound(response))

  const file = normalize(join(dist!, path))
  const body = file.startsWith(normalize(dist!)) ? await readFile(file).catch(() => undefined) : undefined
  if (!body) return notFound(response)
  // Their names change with what is in them.
  if (/^\/system\/.+-[\w-]{8}\.\w+$/.test(path)) response.setHeader('cache-control', 'max-age=31536000, immutable')
  answer(types[extname(file)] ?? 'application/octet-stream', body)
}

/** What the client's page has to know of its site. */
function siteScript({ options, restaurant }: Merchant): string {
  const site = {
    ...(options.mode === 'retail' && { mode: 'retail' }),
    ...(restaurant && { id: restaurant, type: 'standalone' }),
  }
  return `<script>Object.assign(cfg.site, ${JSON.stringify(site)})</script>`
}

function notFound(response: ServerResponse): void {
  response.statusCode = 404
  response.end('Not found')
}
