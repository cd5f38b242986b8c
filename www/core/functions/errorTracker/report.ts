import { atHand } from '../../late'
import '../featureTests'
import { shownSession } from '../../mask'
import { merge } from '../../merge'
import type { DeviceRecord } from '../../mobile/shell'
import { isKiosk } from '../../state'
import { vimo } from '../../vimo'
import { pathExists } from '../arrays'
import type { ErrorPayload } from '../errorTracker'

/** Milliseconds between two pictures: in a series of errors, drawing the page again and again would stop it. */
const picturePause = 5000
let picturing = false

export async function sendReport(
  id: string,
  payload: ErrorPayload,
  error: unknown,
  { noScreenShot }: { noScreenShot?: boolean },
): Promise<void> {
  const { cfg, datas, functions, modules } = vimo
  const metadatas = describeEvent(id)
  for (const [field, value] of Object.entries(metadatas)) vimo.stats.trackJS.metadata.add(field, value)
  const { taxs: _taxs, keys: _keys, ...configs } = cfg
  const { errorTracking } = modules.system
  errorTracking.sendEvent({ metadatas, configs, user: datas.user, deviceInfos: describeDevice(), payload, error })
  if (noScreenShot || picturing) return
  picturing = true
  await functions.screenshot.get(undefined, (picture) => errorTracking.sendScreenshot({ id, ...picture }))
  setTimeout(() => (picturing = false), picturePause)
}

/** Where and in which state the error happened. What is missing reads as false. */
function describeEvent(eventID: string): Record<string, unknown> {
  const { cfg, datas, functions, layout, vars } = vimo
  const { cart, user } = datas
  const { site } = cfg
  const record: Record<string, unknown> = {
    eventID,
    sessionID: shownSession(),
    version: cfg.patch ? `${cfg.version}.${cfg.patch}` : cfg.version,
    platform: cfg.mobile ? 'mobile' : 'web',
    windowSize: layout.getWindowSize(),
    mode: pathExists(cart, 'mode'),
    userID: pathExists(user, 'id'),
    duetime: pathExists(cart, 'duetime'),
    address: pathExists(cart, 'userAddress'),
    branch: pathExists(cart, 'branch'),
    branchName: pathExists(datas.branchs, `${cart?.branch}.name`),
    siteID: pathExists(site, 'id'),
    siteName: pathExists(site, 'name'),
    siteMode: pathExists(site, 'mode'),
    siteType: pathExists(site, 'type'),
  }
  if (vars.timeLoaded) {
    record.timeLoaded = new Date(vars.timeLoaded).toISOString()
    record.timeOnPage = functions.time.clockStr(vimo.Date.get().getTime() - vars.timeLoaded)
  }
  const system = vars.userAgent?.os.name
  if (system) record.OS = system.toLowerCase()
  if (cfg.mobile) {
    const device = vars.device || undefined
    const own = {
      mobileAppType: cfg.app.type,
      mobileAppMode: isKiosk() && cfg.kiosk?.mode,
      mobilePlatform: device?.platform,
      mobileBrand: device?.manufacturer,
      mobilePlatformVersion: device?.version,
      mobileUUID: device?.uuid,
      mobileSerial: device?.serial,
    }
    for (const [field, value] of Object.entries(own)) if (value) record[field] = value
  }
  return record
}

function describeDevice(): object {
  const { datas, functions, mobile, socketStatus, vars } = vimo
  datas._modernizrTests ??= atHand(functions.featureTests).getTests()
  const infos = {
    adBlockEnabled: vars.adBlockEnabled,
    battery: mobile.battery._status,
    network: vimo._socket.network._status,
    modernizr: datas._modernizrTests ?? null,
    socket: { status: socketStatus },
    navigator: describeBrowser(),
  }
  const { getInfo: _getInfo, ...device } = (vars.device || {}) as DeviceRecord & { getInfo?: unknown }
  return merge(merge({}, infos), device)
}

function describeBrowser(): object | null {
  if (typeof navigator === 'undefined') return null
  const { cookieEnabled, doNotTrack, hardwareConcurrency, language, languages, maxTouchPoints } = navigator
  const plugins = [...new Set(Array.from(navigator.plugins ?? [], ({ name }) => name))]
  return { cookieEnabled, doNotTrack, hardwareConcurrency, language, languages, maxTouchPoints, plugins }
}

declare module '../../vimo' {
  interface Datas {
    /** The features of the browser, found out for the first report. */
    _modernizrTests?: Record<string, boolean>
  }
}
