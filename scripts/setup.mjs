// Brings a fresh machine to where the other scripts can run. Uses nothing but Node itself.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, copyFileSync, existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const root = join(import.meta.dirname, '..')

/** Installs the packages when they are missing or when the lock file has changed since. */
export function packages() {
  const lock = join(root, 'package-lock.json')
  const installed = join(root, 'node_modules/.installed-lock.json')
  if (existsSync(installed) && readFileSync(installed, 'utf8') === readFileSync(lock, 'utf8')) return
  console.log('Installing packages…')
  const { status } = spawnSync('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
  })
  if (status !== 0) process.exit(1)
  copyFileSync(lock, installed)
}

/**
 * The path of the system's Chromium, which is installed from Debian's packages where none is found. The one without windows
 * needs half the time for the same pages.
 */
export function chromium() {
  const found = process.env.CHROMIUM || onPath(shell) || install() || find()
  if (found) return found
  console.error(
    'The browser tests need Chromium: install it (on Debian: sudo apt-get install chromium) or name it in CHROMIUM.',
  )
  process.exit(1)
}

function install() {
  if (process.getuid?.() !== 0 || !onPath('apt-get')) return undefined
  const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  const get = (name) => spawnSync('apt-get', ['install', '-y', '-qq', name], options).status === 0
  // Where there is one already, the lists of a fresh machine aren't worth their time.
  if (get(shell) || find()) return onPath(shell)
  console.log('Installing Chromium…')
  spawnSync('apt-get', ['update', '-qq'], options)
  if (!get(shell)) get('chromium')
  return onPath(shell)
}

const shell = 'chromium-headless-shell'
const find = () => ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'].map(onPath).find(Boolean)

function onPath(name) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const file = join(folder, name)
    try {
      accessSync(file, constants.X_OK)
      return file
    } catch {}
  }
  return undefined
}
