import type { Socket } from 'socket.io-client'
import { vimo } from '../vimo'

// A link can die without closing: in a lift, or where a router has forgotten it. It looks alive then, and swallows orders.

/** After so many milliseconds without a word the server is asked for one. */
const silence = 8000
/**
 * How long the server may take to answer; twice as long at each further try, because a long message may fill a slow
 * line.
 */
const patience = 8000
let tries = 0
let timer: ReturnType<typeof setTimeout> | undefined

/** Begins to listen whether the server still says something. A page that nobody looks at is left in peace. */
export function watchSilence(socket: Socket): void {
  socket.io.engine.on('packet', () => listen(socket))
  listen(socket)
}

function listen(socket: Socket): void {
  clearTimeout(timer)
  timer = setTimeout(() => !document.hidden && askForWord(socket), silence)
}

/** Has the server say something, or else opens a new connection. */
export function askForWord(socket: Socket): void {
  if (!socket.connected) return
  clearTimeout(timer)
  timer = setTimeout(
    () => {
      if (!socket.connected) return
      tries++
      vimo.log('W', 'The link has gone silent, connecting anew.')
      socket.disconnect()
      socket.connect()
    },
    patience * 2 ** tries,
  )
  // The answer tells the time as well.
  vimo.system.adrift.request(() => {
    tries = 0
  })
}
