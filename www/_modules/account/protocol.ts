import type { CustomerRecord } from '../../core/records'
import type { Switch } from '../../core/rules/flags'
import type { Sent } from '../../core/rules/whole'
import type { SocialProfile } from '../../core/social'
import type { OrderRecord } from '../checkout/protocol'

/** A telephone number with its kind: "home", "mobile" or "work". */
export interface Phone {
  type?: string
  number?: string
}

/** One delivery address of the customer. */
export interface AddressRecord {
  id?: string
  userid?: string
  /** The customer's name for it. */
  alias?: string
  /** "residential" or "commercial". */
  addresstype?: string
  business?: string
  stnumber?: string
  street?: string
  apartment?: string
  /** Older name of `apartment`. */
  apt?: string
  city?: string
  state?: string
  country?: string
  zipcode?: string
  near?: string
  note?: string
  isDefault?: boolean | string | number
  /** When the customer has added it. */
  addedon?: string | number
  deleted?: boolean | string
  /** "SUCCESS" when the server could place it. */
  lastgeocoderesult?: string
  lat?: string
  lng?: string
  /** The branch nearest to it. */
  geo_branchID?: string
  /** "home", "mobile", "phone_work" or "custom" for the address's own number. */
  usePhone?: string
  phone?: string
  phoneType?: string
  /** The branch that delivers there, with its zone. */
  branch?: { uid?: string; zone?: string; name?: string }
  /** The zone, where the branch doesn't say it. */
  zone?: { zone?: string }
}

/** A stored credit card. The number, expiry and security code never come back. */
export interface StoredCard {
  id: string
  label: string
  issuer: string
  last4: string
  /** "expired", or else good. */
  status: string
  /** Added here. */
  expired?: boolean
}
/** A loyalty or gift card. */
export interface LoyaltyCard {
  id: string
  type: 'loyalty' | 'giftcard'
  /** Key of the gateway that runs it. */
  provider: string
  account: string
  label?: string
  balance: number
  pendingactivation?: number
}
/** A change refused or done; `message` is the key of a text. */
export interface ChangeAnswer {
  result: string
  message?: string
  missing_fields?: string[]
}

declare module '../../core/records' {
  /**
   * `type` is "user" for somebody with an account, "admin" for the merchant's staff, "guest" for who orders without one.
   * A guest's record may have no `id` yet.
   */
  interface CustomerRecord extends CustomerParts {
    /** "active", "inactive", "disabled" or "pendingApproval". */
    accountStatus?: string
    /** Full name. */
    name?: string
    /** Home number. */
    phone?: string | Phone
    mobile?: string | Phone
    /** The mobile number in older records. */
    cellulaire?: string
    phone_work?: string | Phone
    /** The number to call: "home", "mobile" or "workPhone". */
    phonetype?: string
    /** "YYYY-MM-DD". */
    birthdate?: string
    /** Code of a country: "CA". */
    country?: string
    timezone?: string
    /** "fr_CA" or another code of a language. */
    language?: string
    dateformat?: string
    newsoptin?: Switch
    /** "1": orders are confirmed by e-mail. */
    sendconfmail?: Switch
    /** Off at "0"; a missing value is on. */
    sendPushNotifications?: Switch
    /** The last bounce of an e-mail: a set id marks the address as invalid. */
    bounced?: { status?: { id?: string; description?: string }; description?: string } | null
    /** Of the e-mail address: "inProgress", "Completed" or "Failed". */
    validation?: { status?: string; statusid?: string }
    /** The account that he has linked at a social network. */
    configs?: { social?: { facebook?: { id?: string } } }
    /** The server says that he has never ordered. */
    newUser?: Switch
  }
}

/** What comes after the record, each in a message of its own; missing until then. A guest has no cards: null. */
interface CustomerParts {
  addresses?: Record<string, AddressRecord>
  cards?: Record<string, StoredCard> | null
  loyaltyCards?: Record<string, LoyaltyCard> | null
  stats?: { orders?: { total?: { completed?: number } }; usedPromos?: Record<string, unknown> }
  /** Balances by data-sync group of the points of sale. */
  posAccount?: Record<string, { points?: number | string; balance?: number | string }>
  /** Added here: he has signed up on this page. */
  isNew?: boolean
}

declare module '../../core/protocol' {
  interface FromServer {
    'account/getUser': CustomerRecord
    'account/getAddresses': Record<string, AddressRecord> | null
    'account/getCards': Record<string, Sent<StoredCard>> | null
    'account/getLoyaltyCards': Record<string, Sent<LoyaltyCard>> | null
    'account/getUserStats': NonNullable<CustomerRecord['stats']>
    'account/setPOSAccount': NonNullable<CustomerRecord['posAccount']>
    'account/editAddress': AddressRecord & { cbackid?: number }
    'account/deleteAddress': undefined
    'account/defaultAddress': undefined
    /** The fields as they are kept now; a refusal has none. */
    'account/editAccount': Partial<ChangeAnswer> & { fields?: Partial<CustomerRecord> }
    'account/changeEmail': ChangeAnswer & Pick<CustomerRecord, 'email' | 'bounced' | 'validation'>
    'account/validateEmailAddress': Pick<CustomerRecord, 'bounced' | 'validation'>
    /** The same, when the customer has followed the link in his e-mail. */
    'account/verifyEmail': Pick<CustomerRecord, 'bounced' | 'validation'>
    'account/changePass': ChangeAnswer
    'account/statusChanged': { status: string; configs?: CustomerRecord['accountConfig'] }
    /** Nothing for a customer without any. */
    'account/listOrders': { orders?: Record<string, Sent<OrderRecord>> | null; start?: number; limit?: number } | null
    'account/listFavs': { orders?: Record<string, Sent<OrderRecord>> | null } | null
  }
  interface Requests {
    'account/editAccount': { datas: { account: Partial<CustomerRecord> } }
    'account/changeEmail': { datas: { newEmail: string; password: string } }
    'account/validateEmailAddress': { datas: undefined }
    'account/changePass': { datas: { changePass: { current: string; newPass: string; confirm: string } } }
    'account/editAddress': {
      datas: {
        address: AddressRecord & { google_address?: string; useNow?: string }
        userid?: string | false
        isGuest?: boolean
        _user?: Record<string, unknown>
        cbackid?: number
        dataFormatv2: true
      }
    }
    /** Its payload goes as `data`. */
    'account/saveBranchToAddress': { datas: { branch: string; zoneid?: string; address: string }; reply: undefined }
    'account/removeAddress': { datas: string; reply: undefined }
    'account/undoRemove': { datas: string; reply: undefined }
    'account/deleteAddress': { datas: string }
    'account/defaultAddress': { datas: { id: string; user: string }; reply: undefined }
    'account/listOrders': { datas: { start?: number; limit?: number } | undefined }
    'account/listFavs': { datas: undefined }
    'account/linkSocialAccount': {
      datas: { network: string; datas: SocialProfile; token: string }
      reply: undefined
    }
    'account/unlinkSocialAccount': { datas: { network: string }; reply: undefined }
    'account/newsOpt': { datas: 'in' | 'out'; reply: undefined }
    'account/confEmail': { datas: 'enable' | 'disable'; reply: undefined }
    'account/pushNotifications': { datas: 'enable' | 'disable'; reply: undefined }
  }
}
