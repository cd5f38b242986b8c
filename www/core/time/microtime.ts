import { vimo } from '../vimo'

/** Microseconds of the last id: each id takes a later one, however coarse the clock is. */
let last = 0

/**
 * The id maker: the current time in seconds, with its fraction, read as a whole number. Never gives the same number
 * twice, so it serves the callback ids of every module. With the flag, the seconds with their fraction.
 */
function microtime(seconds?: boolean): number {
  const now = typeof performance === 'object' ? performance.timeOrigin + performance.now() : Date.now()
  if (seconds) return now / 1000
  last = Math.max(Math.round(now * 1000), last + 1)
  return Number(String(last / 1e6).replace('.', ''))
}
vimo.microtime = microtime

declare module '../vimo' {
  interface Root {
    microtime: typeof microtime
  }
}
