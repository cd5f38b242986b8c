import { loadScript } from '../../scripts'
import { vimo } from '../../vimo'
import { type ErrorPayload, inlineScript, type OnError } from '../errorTracker'

/** Messages that say nothing but that there was an error. */
const empty = ['error', 'erreur']

/** What stands in messages of browsers, extensions, other sites' scripts and failed requests: no fault of the client. */
const foreign = [
  'system.adrift.request',
  'NS_ERROR_NOT_CONNECTED',
  'Erreur non spécifiée.',
  'Unspecified error.',
  'a.transport is null',
  'this.transport is null',
  'localhost:0/',
  'Script error',
  'jQSB is not defined',
  'fls.doubleclick.net',
  '_avast_submit',
  '504 Gateway Time',
  '502 Bad Gateway',
  '400 Bad Request',
  '503 service unavailable',
  'Accès refusé.',
  'LGBrowser_ReadModeBridge',
  'WebViewJavascriptBridge',
  'clearOverlappingSelection is not defined',
  'clearSelection is not defined',
  'initMultiSelection is not defined',
  'a.getComputedStyle(...) is null',
  'graph.facebook.com/me',
  'translate.googleapis.com',
  '__gCrWeb.autofill.extractForms',
  inlineScript,
  'a.a[t.R].node',
  '400 OK: ',
  '403 Forbidden:',
  '404 Not Found: ',
  '403 : GET',
  ...[400, 404, 500, 503, 504].flatMap((status) =>
    [' : GET', ' : POST', ': GET', ': POST'].map((request) => `${status}${request}`),
  ),
].map((text) => text.toLowerCase())

/** Failed requests that come with every lost connection or ended session. */
const usualStatuses = [400, 401, 502, 503, 504]

function isIgnored(message: string): boolean {
  const text = message.toLowerCase()
  return empty.includes(text.trim()) || foreign.some((part) => text.includes(part))
}

/** Decides for each error that the service has caught whether it is recorded. */
export function accept(payload: ErrorPayload, error: unknown, onError?: OnError): boolean {
  if (isIgnored(String(payload.message ?? ''))) return false
  payload.network = payload.network?.filter(
    ({ statusCode }) => !usualStatuses.includes(Number.parseInt(String(statusCode), 10)),
  )
  if (vimo.functions.ErrorTracker.verbose) console.log(payload, error)
  try {
    onError?.(payload, error)
  } catch (failure) {
    // An error here would come back as the next one to report.
    console.log('error tracker', failure)
  }
  return true
}

/** Loads the error-tracking service; nobody waits for it. */
export function startService(onError?: OnError): void {
  const { script, token } = vimo.cfg.settings?.errorTracker ?? {}
  if (!script || !token) throw new Error('The error-tracking service has no address or no token.')
  vimo.log('I', 'Yes -- TrackJs')
  Object.assign(globalThis, {
    _trackJs: { token, onError: (payload: ErrorPayload, error: unknown) => accept(payload, error, onError) },
  })
  void loadScript(script)
}
