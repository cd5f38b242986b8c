/*
 * Lets customers sign in, sign up, order as guests and sign out. What ties these together is
 * session.customer, the key of an account in merchant.accounts: signing in or becoming a guest
 * sets it, signing out deletes it, and ownAccount reads it. A guest is an account like the others
 * but for its type, so most checks ask for the type and not just whether an account exists. Where
 * somebody signs in, enter sets the key at once and leaves the messages about the customer to
 * afterwards.
 */
import { randomUUID } from 'node:crypto'
import type { SessionAnswer } from '../../www/_modules/sessions/protocol'
import type { SignUpAnswer } from '../../www/_modules/signup/protocol'
import { isOn } from '../../www/core/rules/flags'
import type { SocialProfile } from '../../www/core/social'
import type { Answers, Context, Session } from '../link'
import type { Merchant } from '../merchant'
import { type Account, emptyAccount, statsOf } from '../merchant/customers'
import { tellQuotes } from './catering'
import { ownAccount } from './mine'

/** All who have given an e-mail address: somebody with an account, and whoever has ordered as a guest. */
function accountsOf(merchant: Merchant, email: string | null | undefined): Account[] {
  // An address that is missing or blank finds nobody. Otherwise all the guests without an e-mail
  // address would have to be told apart from a match.
  const wanted = email?.trim().toLowerCase()
  return wanted ? Object.values(merchant.accounts).filter(({ record }) => record.email?.toLowerCase() === wanted) : []
}

/** The account that an e-mail address belongs to, else a guest's. */
export function accountOf(merchant: Merchant, email: string | null | undefined): Account | undefined {
  const found = accountsOf(merchant, email)
  // A guest may have used the address of a customer, so the customer's account goes first wherever
  // it stands in the list.
  return found.find(({ record }) => record.type !== 'guest') ?? found[0]
}

/** The address is known to be his: what he has ordered with it as a guest is his too. */
export function joinGuests(merchant: Merchant, account: Account): void {
  for (const guest of accountsOf(merchant, account.record.email))
    if (guest.record.type === 'guest') {
      // Where both have an order of the same id, the account's own one stays.
      account.orders = { ...guest.orders, ...account.orders }
      // Without its address the guest is no longer found by accountsOf, so joining once more adds
      // nothing.
      delete guest.record.email
    }
}

/** Why somebody can't sign in, or nothing. */
function refusal(account: Account | undefined, password: string): string | undefined {
  // A guest has no password to sign in with, so he is answered as if there were no account.
  if (!account || account.record.type === 'guest') return 'unknownaccount'
  return account.password === password ? undefined : 'password_mismatch'
}

/** Who the customer of a session is. */
export function sessionAnswer(merchant: Merchant, session: Session): SessionAnswer {
  // A guest counts as signed in here, since only the presence of an account is asked for.
  const account = ownAccount(merchant, session)
  return {
    sessionid: session.id,
    signedIn: !!account,
    geoip: merchant.geoip,
    ...(account && { user: account.record }),
  }
}

/** The guest of a session, a new one at need. */
export function guestOf(merchant: Merchant, session: Session): Account {
  const present = ownAccount(merchant, session)
  if (present?.record.type === 'guest') return present
  const id = randomUUID()
  // This also replaces a full customer in the session: whoever needs a guest gets one, and the
  // customer's account itself stays as it was.
  session.customer = id
  return (merchant.accounts[id] = emptyAccount({ id, type: 'guest' }))
}

/** What a client gets about its customer beside the record itself. */
export function introduce({ options }: Merchant, account: Account, tell: Context['tell']): void {
  const { record, addresses, balance, cards, loyaltyCards, orders, posAccount } = account
  if (record.type === 'guest') return
  const past = Object.values(orders)
  // Only the items of the first entry in the order's products are taken. Without an order the list
  // is empty, and the message is left out below.
  const last = past[0]?.products[0]?.items ?? []
  tell('account/getAddresses', addresses)
  tell('account/getCards', cards)
  tell('account/getLoyaltyCards', loyaltyCards)
  tell('account/getUserStats', statsOf(account))
  tell('account/setPOSAccount', posAccount)
  if (isOn(options.prepay?.enabled)) tell('account/prepaid/getBalance', { balance })
  tell('products/getFavoriteProducts', account.favorites)
  tellQuotes(account, tell)
  if (last.length) tell('system/getLastOrderedProducts', { lastOrderedProducts: last })
}

export function signinAnswers(merchant: Merchant): Answers {
  const enter = (account: Account, { session, push, tellOthers, afterwards }: Context): void => {
    // The key is set before anything is put off, because sessionAnswer finds the account through
    // it.
    session.customer = account.record.id
    afterwards(() => {
      tellOthers('sessions/init', sessionAnswer(merchant, session))
      introduce(merchant, account, push)
    })
  }

  // Accounts are remembered as objects, not by address, for as long as these answers live: a
  // second request for the same account gets already_requested even if its address has changed.
  const sentPasswords = new Set<Account>()

  return {
    'signin/signin': ({ email, password }, context) => {
      const account = accountOf(merchant, email)
      const result = refusal(account, password)
      if (result) return { result }
      // There is an account here, because refusal gives a reason where there is none.
      enter(account!, context)
      return { result: 'success', user: account!.record }
    },
    'signin/signinMaintOverride': ({ email, password }, context) => {
      const account = accountOf(merchant, email)
      // A right password isn't enough, the account has to be an admin's. Both failures get the
      // same words, so the answer doesn't tell which of them it was.
      const allowed = !refusal(account, password) && account!.record.type === 'admin'
      if (allowed) enter(account!, context)
      context.tell(
        'downtime/signinMaintOverride',
        allowed
          ? { result: 'success', user: account!.record }
          : { result: 'No staff account has this email and password.' },
      )
      return undefined
    },
    'signin/getGuestID': ({ branch }, { session, tell }) => {
      tell('signin/getGuestID', { id: guestOf(merchant, session).record.id, branch })
      return undefined
    },
    'signin/newCust_emailCheck': ({ email }) => {
      const account = accountOf(merchant, email)
      if (!account) return { result: 'not_found' }
      // For a guest the code says that the address is known although no customer has it:
      // signup/signup refuses such an address, while signup/registerGuest accepts it.
      return account.record.type === 'guest' ? { result: 'not_found', code: 'guestExists' } : { result: 'found' }
    },
    'signin/passwordReset': ({ passwordReset }) => {
      const account = accountOf(merchant, passwordReset.email)
      if (!account) return { result: 'not_found' }
      if (account.record.type === 'guest') return { result: 'is_guest' }
      if (sentPasswords.has(account)) return { result: 'already_requested' }
      sentPasswords.add(account)
      return { result: 'success' }
    },
    'signin/facebookLogin': ({ email, facebook }, context) => {
      const { afterwards, session, tell } = context
      const linked = Object.values(merchant.accounts).find(
        ({ record }) => record.configs?.social?.facebook?.id === facebook.id,
      )
      // The linked profile goes before the address. An account that is found by its address alone
      // isn't entered: the client hears its address without a facebook id, and the session stays
      // as it is.
      const account = linked ?? accountOf(merchant, email)
      if (linked) enter(linked, context)
      afterwards(() => {
        if (!account) return tell('signin/signUpFB', { result: 'not_found' })
        const { email: address } = account.record
        tell('signin/signInFB', { result: 'success', email: address, ...(linked && { facebook: { id: facebook.id } }) })
        // What enter sends goes to the others, so the one who asked is told about the session
        // here.
        if (linked) tell('sessions/init', sessionAnswer(merchant, session))
      })
      return undefined
    },

    'signup/signup': ({ signup }, context): SignUpAnswer => {
      if (accountOf(merchant, signup.email)) return { result: 'error', code: 'existing_user' }
      // The password and the choice about news are taken out so that they don't get into the
      // record, which is sent to clients.
      const { password, optin, ...fields } = signup
      const { facebook } = context.request as { facebook?: SocialProfile }
      const account = emptyAccount({
        ...fields,
        id: randomUUID(),
        type: 'user',
        accountStatus: 'active',
        accountConfig: { allowedBranchs: ['all'] },
        name: `${signup.firstname} ${signup.lastname}`,
        phonetype: signup.mobile ? 'mobile' : 'home',
        newsoptin: isOn(optin) ? '1' : '0',
        sendconfmail: '1',
        validation: { status: 'inProgress', statusid: '1' },
        ...(facebook?.id && { configs: { social: { facebook: { id: facebook.id } } } }),
      })
      // What is stored is a copy with the password, but it shares its record with the account that
      // is used below, so both show the same customer.
      merchant.accounts[account.record.id] = { ...account, password }
      context.afterwards(() => context.tell('account/getUser', account.record))
      enter(account, context)
      return { result: 'success' }
    },
    'signup/registerGuest': (datas, context) => {
      const { password, noSignin, address, debug, ...fields } = datas
      const known = accountOf(merchant, datas.email)
      const own = ownAccount(merchant, context.session)
      if (known && known.record.type !== 'guest') return { result: 'error' }
      // A password can only be set by the guest of this very session.
      if (password && own?.record.type !== 'guest') return { result: 'error' }
      // Anybody can type an address. Without a password he turns his own guest into a customer only where it is that one's.
      const isOwn = own?.record.type === 'guest' && (!!password || own === known)
      // Say the session's guest is A and the typed address is that of guest B: with a password A
      // becomes the customer, without one a new account is made and both guests stay. If A has the
      // address himself, he is the one who changes either way, and keeps his id and his orders.
      const account = isOwn ? own : emptyAccount({ id: randomUUID() })
      Object.assign(account.record, fields, {
        type: 'user',
        accountStatus: 'active',
        accountConfig: { allowedBranchs: ['all'] },
        validation: { status: 'inProgress', statusid: '1' },
      })
      merchant.accounts[account.record.id] = account
      account.password = password ?? 'tisonnelle'
      // With a password the account is the session's own, so its key is already in place: noSignin
      // only leaves out the messages.
      if (password && !noSignin) enter(account, context)
      // Whoever only knows the address gets the password by e-mail, and hears nothing of the customer.
      return { result: 'success', pwdReset: !password, ...(password && { user: account.record }) }
    },
    'signup/updateGuestInfos': (datas, { session }) => {
      // A session without a guest gets one first, so the details have somewhere to go even if no
      // guest id was asked for.
      Object.assign(guestOf(merchant, session).record, datas)
      return undefined
    },

    'sessions/signout': (_datas, { session, tellOthers }) => {
      // The other tabs sign out too, and say so: only the first word is passed on.
      if (session.customer) tellOthers('sessions/signout', undefined)
      // Only the tie to the account goes. A guest who signs out gets a new account the next time
      // that guestOf is called.
      delete session.customer
      return undefined
    },
  }
}
