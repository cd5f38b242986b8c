import { execSync } from 'node:child_process'
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { inject } from 'vitest'
import type { Setting } from '../demo/pages'
import { type Demo, startDemo } from '../demo/server'
import type { Root } from '../www/core/vimo'

declare const vimo: Root

interface Client {
  page: Page
  demo: Demo
  /** What the page complained of: uncaught errors and console errors. */
  complaints: string[]
}

let browser: Promise<Browser> | undefined
const running = new Set<Demo>()

/** Closes what a test has opened: pages that stay open work on, and slow the tests after theirs down. */
export async function closeClients(): Promise<void> {
  await Promise.all(((await browser)?.contexts() ?? []).map((context) => context.close()))
  await Promise.all([...running].map((demo) => demo.stop()))
  running.clear()
}

interface ClientOptions {
  setting?: Setting
  path?: string
  demo?: Demo
  /** Changes the server or its merchant before the page opens. */
  prepare?: (demo: Demo) => void
  context?: BrowserContextOptions
  /** For a test that asks what can be seen. Other pages are never painted: that took two fifths of the processor. */
  isSeen?: boolean
}

/** Runs in the page. Unlike all other ways to hide, this one leaves each element where it can be clicked. */
function hide(): void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('html { opacity: 0 !important }')
  document.adoptedStyleSheets.push(sheet)
}

/** Opens the client in Chromium, against a demo server of its own unless one is given. */
export async function openClient(options: ClientOptions = {}): Promise<Client> {
  browser ??= chromium.launch({
    executablePath:
      process.env.CHROMIUM ??
      execSync('command -v chromium-headless-shell || command -v chromium', { encoding: 'utf8' }).trim(),
    args: [
      '--disable-quic',
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      // Each window would load two pages of the browser's own address bar, at the cost of a page of ours.
      '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup',
    ],
  })
  const demo = options.demo ?? (await startDemo({ dist: inject('dist') }))
  running.add(demo)
  options.prepare?.(demo)
  const context = await (await browser).newContext({
    viewport: { width: 1280, height: 900 },
    // A click on what still moves is tried again, and scrolls the page for that: a menu opens the other way then.
    reducedMotion: options.isSeen ? null : 'reduce',
    ...options.context,
  })
  if (!options.isSeen) await context.addInitScript(hide)
  const page = await context.newPage()
  const complaints: string[] = []
  page.on('pageerror', (error) => complaints.push(error.message))
  page.on('console', (entry) => {
    // The browser looks for an icon wherever a page names none.
    if (entry.type() === 'error' && !entry.location().url.endsWith('/favicon.ico')) complaints.push(entry.text())
  })
  await page.goto(`${demo.url}/${options.setting ?? ''}${options.path ?? ''}`)
  return { page, demo, complaints }
}

/** Signs in a customer of the sample merchant, and waits for what the server tells of him. */
export async function signIn(page: Page, name = 'camille'): Promise<void> {
  const datas = { email: `${name}@example.com`, password: 'tisonnelle' }
  await page.waitForFunction('globalThis.vimo?.vars?.sessionID && vimo.datas.user && vimo.datas.siteInfos')
  await page.evaluate((asked) => vimo._emit({ module: 'signin', action: 'signin', datas: asked }), datas)
  await page.waitForFunction((email) => vimo.datas.user?.email === email && vimo.datas.user.addresses, datas.email)
}
