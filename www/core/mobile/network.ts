import { $ } from '../dom'
import { runsAtOnce, usePart } from '../parts'
import { askForWord } from '../socket/silence'
import { vimo } from '../vimo'
import { askOutside, phoneShell } from './shell'
import type { WifiNetwork } from './wifi'

export interface NetworkStatus {
  /** Upper-case connection type, such as "WIFI" or "NONE". */
  type: string
  wifi: { enabled: boolean; current: Partial<WifiNetwork>; networks: WifiNetwork[] }
}
interface NetworkOptions {
  onChange?: (status: NetworkStatus) => void
}

const loadWifi = runsAtOnce(() => import('./wifi'))
export const noWifi = (): NetworkStatus['wifi'] => ({ enabled: false, current: {}, networks: [] })
const downNotices = '#pageLoading .networkDown, #systemMessages .networkDown, #splashScreenMessages .networkDown'
/** Who watches the network hears of each change, whoever notices it. */
let watcher: NetworkOptions = {}

/** Watches the network. Without the phone's plug-ins only "online" and "offline" are heard. */
export const network = {
  _status: { type: '', wifi: noWifi() } as NetworkStatus,
  _inited: false,
  _scanning: false,
  /** Name of the joined wifi network. */
  _ssid: '',
  /** Last seen connection type in upper case. */
  _current: '',

  init(options: NetworkOptions = {}): void {
    if (network._inited) return
    network._inited = true
    watcher = options
    if (typeof phoneShell()?.connection?.type === 'string') {
      vimo.vars.networkType = network._current = ''
      network._status.wifi = noWifi()
      network.check()
    }
    // Shells tell the document, browsers the window: in the capturing phase the window hears both.
    addEventListener('offline', () => networkDown(), true)
    addEventListener('online', () => networkUp(), true)
    // The shell tells that the app is back, a browser that its page is.
    for (const event of ['resume', 'visibilitychange']) document.addEventListener(event, onWake)
  },

  /** Follows a change of the connection type; false when there is none. */
  check(options = watcher): boolean {
    const type = (phoneShell()?.connection?.type ?? '').toUpperCase()
    if (type === network._current) return false
    vimo.vars.networkType = network._current = network._status.type = type
    vimo.log('W', `Network connection type changed to:${type}`)
    network._ssid = ''
    if (phoneShell()?.wifi) usePart(loadWifi, ({ readWifi }) => readWifi(() => tell(options)))
    network.setConnectionIcon()
    tell(options)
    return true
  },

  setConnectionIcon(): void {
    const items = $('.networkConnectionStatus').toggle(Boolean(network._current))
    if (!network._current) return
    const online = network._current !== 'NONE'
    items.find('.wifi-status').show()
    items.find('.wifi-offline').toggle(!online)
    items.find('.wifi-online').toggle(online)
    $('.currentSSID').text(network._ssid)
  },
}

const tell = ({ onChange }: NetworkOptions): void => askOutside(() => onChange?.(network._status))

export function networkDown(options = watcher): void {
  vimo.log('W', 'Network Down')
  $(downNotices).show()
  if (!network.check(options)) tell(options)
}

export function networkUp(options = watcher): void {
  vimo.log('W', 'Network UP')
  checkLink()
  $(downNotices).hide()
  if (!network.check(options)) tell(options)
}

/**
 * A lost link waits up to ten seconds between two attempts, and as long for one that was lost with its network or asleep: closing
 * it first makes it try at once.
 */
function connectNow(): void {
  const isFirst = vimo.socketStatus === 'Connecting' && !vimo.vars._lastSocketLoss
  if (!vimo.socket || isFirst) return
  vimo.socket.disconnect()
  vimo.socket.connect()
  vimo.socketStatus = 'Connecting'
}

/**
 * While the device slept, the server may have hung up unheard, and over another network nothing reaches the former link: the server is
 * asked for a word, which tells the time too.
 */
function checkLink(): void {
  if (vimo.socket?.connected) askForWord(vimo.socket)
  else connectNow()
}

const onWake = (): void => void (document.hidden || checkLink())

declare module './shell' {
  interface PhoneShell {
    /** The network-state plug-in: "wifi", "4g", "none" and the like. */
    connection?: { type?: string }
  }
}
declare module '../vimo' {
  interface Vars {
    /** Upper-case connection type of the phone. */
    networkType?: string
  }
}
