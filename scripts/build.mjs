// npm run build: the deployable folder dist/.
import { packages } from './setup.mjs'

packages()
const { build } = await import('vite')
await build({ configFile: new URL('../vite.config.ts', import.meta.url).pathname, logLevel: 'warn' })
