import type { Distance } from '../../core/functions/geolocation'
import type { BranchRecord, CartItem, SiteInfos, SiteOptions } from '../../core/records'

declare module '../../core/protocol' {
  interface FromServer {
    /** One value of the site options, at its dotted path. */
    'system/configUpdate': { field: string; value: unknown }
    'system/getSiteInfos': SiteInfos
    'system/getSiteOptions': SiteOptions
    'system/getBranchs': Record<string, BranchRecord>
    'system/emailCheck': unknown
    'system/saveLogHistory': unknown
    'system/distanceMatrix': { requestID: string; results: Distance[] }
    'system/getLastOrderedProducts': { lastOrderedProducts: CartItem[] }
  }
  interface Requests {
    /** The page that the customer has opened, such as "/home". */
    'system/hashChanged': { datas: { hash: string }; reply: undefined }
    /** A message to one of the module's sub-modules. No answer. */
    'system/event': { datas: { module: string; action: string; datas: object }; reply: undefined }
    /** Road distances. A destination without coordinates is a branch's id. Answered by a message of its own. */
    'system/distanceMatrix': {
      datas: {
        requestID: string
        origin: { lat: number; lng: number }
        destinations: (string | { id: string; lat: number; lng: number })[]
      }
    }
  }
}
