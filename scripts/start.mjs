// npm start: the client with the demo ordering server, straight from the sources.
import { openSources } from './sources.mjs'

const { start } = await openSources()
const port = Number(process.env.PORT ?? 8080)
try {
  const demo = await start(port)
  console.log(`The client is at ${demo.url}`)
} catch (error) {
  if (error.code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken. Another one: PORT=${port + 1} npm start`)
  process.exit(1)
}
