import { type RemoteRecord, remoteLogging } from './logs'
import { vimo } from './vimo'

/** Milliseconds between two records. */
const rest = 500
let isPosting = false
/** How often the server has refused the first record. */
let failures = 0

/** Posts the records that wait, one after the other. */
export function postQueue(): void {
  const { _queue: queue } = remoteLogging
  const [record] = queue
  if (!record || isPosting) return
  isPosting = true
  const goOn = (wait: number): void => {
    setTimeout(() => {
      isPosting = false
      postQueue()
    }, wait)
  }
  const later = (): void => {
    failures++
    goOn((5 + 2 * failures) * 1000)
  }
  const next = (): void => {
    queue.shift()
    failures = 0
    goOn(rest)
  }
  try {
    post(record).then((ok) => (ok ? next() : later()), later)
  } catch (error) {
    console.error('failed to process remoteLogging', (error as Error).message)
    isPosting = false
    queue.shift()
    postQueue()
  }
}

/** Throws at once for a record that can't be written as JSON; the promise tells how the server took it. */
function post(record: RemoteRecord): Promise<boolean> {
  const { cfg, vars } = vimo
  const device = vars.device || undefined
  const side = cfg.app?.kiosk_ui
  const body = JSON.stringify({
    branch: vars.user?.id ?? vimo.datas.user?.id ?? false,
    token: vars.token ?? '',
    data: {
      device: vars.MAC ?? device?.serial ?? device?.uuid ?? '',
      appType: vars.app ?? cfg.app?.type ?? '',
      ...(side ? { kiosk_side: String(side) } : {}),
      ...(side === 'brand' ? { kiosk_brand: cfg.site.id } : {}),
      ...record,
    },
  })
  return fetch(`${vimo.serverurl || cfg.serverurl}/apps/${cfg.app?.type}/remoteLog`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'X-Auth-Token': vars.token ?? '' },
    body,
  }).then((response) => response.ok)
}
