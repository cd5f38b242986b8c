import { emails } from './emails'
import { tickets } from './tickets'

/** What the ordering server writes about an order, by the keys under which it looks for it. */
export const orders = { emails, tickets }

const host = globalThis as { vimo?: unknown; template?: object }

// The ordering server loads this file without the client around it, and takes the whole tree from it. In the client, whoever
// shows one of these templates puts them into the tree.
if (!host.vimo) host.template = Object.assign(host.template ?? {}, { orders })

export default host.template as { orders: typeof orders }
