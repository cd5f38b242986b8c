import { freeLine } from '../firstScreen'
import { shownSession } from '../mask'
import { fetchPart } from '../parts'
import { isDriven } from '../phantom'
import { vimo } from '../vimo'
import { pause } from '../wait'

/** Milliseconds for which the service waits for the first screen, whose start may be failing. */
const patience = 5000

/** An error as the error-tracking service hands it over, or as the client writes it itself. */
export interface ErrorPayload {
  message: string
  stack?: string
  timestamp?: string
  url?: string
  file?: string
  line?: string | number
  entry?: unknown
  /** The latest requests of the page. */
  network?: { statusCode?: string | number }[]
}
export type OnError = (payload: ErrorPayload, error?: unknown) => void

/** How the address of a script begins that was given inline, as extensions do. */
export const inlineScript = 'data:text/javascript;base64'

type Reports = typeof import('./errorTracker/report')
let reports: Reports | undefined
/** What describes the state of the client. Once it is here, a report goes out at once. */
export const loadReports = async (): Promise<Reports> =>
  (reports ??= await fetchPart(() => import('./errorTracker/report')))

const ErrorTracker = {
  /** Writes every accepted error to the console too. */
  verbose: false,

  /** Sets the error-tracking service up where the pages are in production. */
  init({ force, onError }: { force?: boolean; onError?: OnError } = {}): false | undefined {
    if (isDriven()) return false
    const { issandbox, mobile, settings } = vimo.cfg
    const isProduction = settings?.errorTracker?.hosts?.includes(location.hostname) || (mobile && !issandbox)
    if (!force && !isProduction) return undefined
    // What the report tells the service has to be there before the service records the error.
    void Promise.race([freeLine(), pause(patience)])
      .then(() => Promise.all([fetchPart(() => import('./errorTracker/service')), loadReports()]))
      .then(([{ startService }]) => startService(onError))
      .catch(() => vimo.log('I', 'No -- TrackJs'))
    return undefined
  },
}

/**
 * Reports an error to the ordering server, with a picture of the page unless told otherwise. Gives the id under which
 * the server knows it; nothing for an error of an inline script, which isn't reported.
 */
export function _sendErrorTrackingInfos(
  payload: ErrorPayload | string,
  error: unknown = null,
  options: { noScreenShot?: boolean } = {},
): string | undefined {
  const told = typeof payload === 'string' ? describe(payload) : payload
  if (told.file?.includes(inlineScript)) return undefined
  vimo._pagesHistory ??= []
  const id = `${shownSession()}T${vimo.Date.get().getTime()}`
  const send = ({ sendReport }: Reports): Promise<void> => sendReport(id, told, error, options)
  const sent = reports ? send(reports) : loadReports().then(send)
  sent.catch((failure: Error) => vimo.log('W', `The error report failed: ${failure.message}`))
  return id
}

function describe(message: string): ErrorPayload {
  // Past this function and the one above.
  const { file, line, name } = vimo.getStackFile(3) || {}
  return {
    message,
    stack: new Error(message).stack,
    timestamp: new Date().toISOString(),
    url: location.href.toLowerCase(),
    file,
    line,
    entry: name || 'window',
  }
}

vimo.functions.ErrorTracker = ErrorTracker
vimo._sendErrorTrackingInfos = _sendErrorTrackingInfos

declare module '../config' {
  interface Settings {
    errorTracker?: {
      /** Address of the error-tracking service's script. */
      script?: string
      /** The service's token: 32 hexadecimal digits. */
      token?: string
      /** Host names of the production web sites; the phone app needs none. */
      hosts?: string[]
    }
  }
}
declare module '../vimo' {
  interface Functions {
    ErrorTracker: typeof ErrorTracker
  }
  interface Root {
    _sendErrorTrackingInfos: typeof _sendErrorTrackingInfos
  }
}
