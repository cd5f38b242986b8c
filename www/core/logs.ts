import { onCustomerLeaves } from './customer'
import { afterContent } from './firstScreen'
import { mask } from './mask'
import { fetchPart, runsAtOnce } from './parts'
import { vimo } from './vimo'

const levels: Record<string, { number: number; name: string; channel: 'log' | 'info' | 'debug' | 'warn' | 'error' }> = {
  L: { number: 0, name: 'LOG', channel: 'log' },
  I: { number: 1, name: 'INFO', channel: 'info' },
  D: { number: 2, name: 'DEBUG', channel: 'debug' },
  W: { number: 3, name: 'WARN', channel: 'warn' },
  E: { number: 4, name: 'ERROR', channel: 'error' },
  C: { number: 5, name: 'CRITICAL', channel: 'error' },
}
const longestHistory = 300
/** Most characters that the history keeps of one entry. All of it goes along with an order, and the link closes on a message that is too large. */
const longestEntry = 1000

interface LogEntry {
  time: string
  level: string
  data: unknown
  millis: number | false
}
export interface RemoteRecord {
  level_int: number
  level: string
  date: string
  data: unknown
  millis: number | false
}
/** Where a call came from. */
interface CallerLocation {
  name: string
  file: string
  line: string
  col: string | number
}

/**
 * `log(data)`, `log(data, trace)`, `log(level, data)` or `log(level, data, trace)`; a text of one character is a level.
 * The production build hands the place of the call over as `this`.
 */
export function log(this: unknown, ...parts: [unknown, unknown?, boolean?]): void {
  const levelled = typeof parts[0] === 'string' && parts[0].length === 1
  const [data, trace] = levelled ? [parts[1], parts[2]] : [parts[0], parts[1]]
  const level = (levelled && levels[parts[0] as string]) || levels.L!
  const stored = vimo.storage?.getItem('logLevel')
  if (stored) vimo.cfg.logLevel = stored
  const printed = Boolean(data) && (level.number === 0 || level.number >= Number(vimo.cfg?.logLevel))
  if (!printed && !remoteLogging.wants(level.number)) return
  const time = vimo.functions.time.zuluTime(vimo.Date.get())
  const millis = vimo.millis()
  const safe = mask(data)
  remoteLogging.add({ level_int: level.number, level: level.name, date: time, data: safe, millis })
  if (!printed) return
  vimo._logHistory.push({ time, level: level.name, data: shortened(safe), millis })
  if (vimo._logHistory.length > longestHistory) vimo._logHistory.shift()
  const location = ` | ${typeof this === 'string' ? this : placeOf(getStackFile(2))}`
  const write = (): void => {
    try {
      const print = trace ? console.trace : console[level.channel]
      if (vimo.cfg?.mobile) {
        const text = typeof safe === 'string' ? safe : JSON.stringify(safe)
        print.call(console, `[${time}]  [${level.name}] - ${text}`, location)
      } else if (vimo.env === 'dev') print.call(console, `[${time}] [${level.name}] -`, safe, millis, location)
      else print.call(console, `[${time}] [${level.name}] -`, safe, location)
    } catch (error) {
      console.log('-LOG-')
      console.error(error, location)
    }
  }
  if (trace || level.number > 2) write()
  else afterContent(write)
}

function shortened(data: unknown): unknown {
  const text = typeof data === 'string' ? data : String(JSON.stringify(data))
  return text.length > longestEntry ? `${text.slice(0, longestEntry)}…` : data
}

export function setLogLevel(level: number): void {
  vimo.storage.setItem('logLevel', String(level))
  vimo.cfg.logLevel = level
}

const placeOf = (caller: CallerLocation | ''): string =>
  caller ? `${caller.name} @ ${caller.file}:${caller.line}` : ' @ :'

/** The functions that stand between a line and the code that wrote it, by their name or their file. */
const passedOver = /(^|[.\s])(_emitSend|_?emit|_log|log)\]?[ @]|\/core\/request\.ts/
const frames = [/^\s*at (?:async )?(?:(.*) \()?(.*?):(\d+):(\d+)\)?$/, /^(.*?)@(.*?):(\d+)(?::(\d+))?$/]

/**
 * Finds the calling function, past `own` innermost ones (this one by default) and past the functions that send requests.
 */
function getStackFile(own = 1): CallerLocation | '' {
  const lines = (new Error().stack ?? '').split('\n')
  let passed = 0
  for (const line of lines) {
    const parts = frames.map((frame) => frame.exec(line)).find(Boolean)
    if (!parts || ++passed <= own || passedOver.test(line)) continue
    if (line.includes('socket.io')) return ''
    const [, name = '', path = '', row = '', col = 0] = parts
    return {
      name:
        name
          .replace(/^Object\./, '')
          .replace(/^vimo\.modules\./, '')
          .replace(/^vimo\.functions\./, '') || 'unknown',
      file: path.replace(/\?.*$/, '').replace(/^.*\//, ''),
      line: row,
      col,
    }
  }
  return ''
}

/** Centres a text between pad characters. */
export function logPadding(text: string, pad = '#', width = 80): string {
  let line = ` ${text.trim()} `
  if (Math.floor((width - line.length) / 2) <= 1) return line
  while (line.length < width) line = pad + line + pad
  return line.slice(0, width)
}

/** Hands an error to the error-tracking service, or to the log where there is none. */
export function _onError(record?: { obj: { stack?: string } }): void {
  if (!record) return
  if (record.obj.stack) log(record.obj.stack)
  const tracker = (globalThis as { trackJs?: { track: (error: unknown) => void } }).trackJs
  if (tracker) tracker.track(record.obj)
  else log(record.obj)
}

type Poster = typeof import('./remoteLog')
const loadPoster: () => Promise<Poster> = runsAtOnce(() => import('./remoteLog'))
let poster: Promise<Poster> | undefined

/** Sends log records to the ordering server, one at a time, once a host or a developer has switched it on. */
export const remoteLogging = {
  _queue: [] as RemoteRecord[],

  wants(level: number): boolean {
    const least = vimo.vars.remoteLogging
    return least !== undefined && least !== null && least !== 'disabled' && level >= Number(least)
  },

  add(record: RemoteRecord): void {
    if (!remoteLogging.wants(record.level_int)) return
    remoteLogging._queue.push(record)
    remoteLogging.process()
  },

  /** Posts the queue. Where the file for it can't be had, the next record tries again: a failure must not be logged here. */
  process(): void {
    poster ??= fetchPart(loadPoster)
    poster.then(
      ({ postQueue }) => postQueue(),
      () => {
        poster = undefined
      },
    )
  },
}

const members = {
  log,
  setLogLevel,
  getStackFile,
  logPadding,
  _onError,
  remoteLogging,
  /** The last 300 printed entries, oldest first. */
  _logHistory: [] as LogEntry[],
}
type Members = typeof members
Object.assign(vimo, members)
// The history is sent with the next error, which may happen to another customer.
onCustomerLeaves(() => {
  vimo._logHistory.length = 0
})

declare module './vimo' {
  interface Root extends Members {}
  interface Vars {
    /** Least level number of remote records, or "disabled"; absent means off. */
    remoteLogging?: number | string | null
    token?: string
    MAC?: string
    /** The application type of an app client. */
    app?: string
    user?: { id?: string } | null
  }
}
