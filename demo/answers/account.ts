/*
 * Builds the handlers through which a customer reads and changes his own account: profile,
 * opt-ins, e-mail, password, past orders and favourites. Each handler is wrapped by mine, which
 * hands it the account, the request's data and, where needed, a context with push and afterwards.
 * The handlers change the account in place, so later requests see the change without any step that
 * saves it. A changed e-mail address stays unconfirmed until its validation is asked for, and only
 * then are guests joined to the account.
 */
import { randomUUID } from 'node:crypto'
import type { OrderRecord } from '../../www/_modules/checkout/protocol'
import type { Answers } from '../link'
import type { Merchant } from '../merchant'
import { mineOf } from './mine'
import { joinGuests } from './signin'

/**
 * The keys keep the order of the array as long as the ids don't look like whole numbers;
 * JavaScript puts such keys first.
 */
const byId = (orders: OrderRecord[]): Record<string, OrderRecord> =>
  Object.fromEntries(orders.map((order) => [order.id, order]))

export function accountAnswers(merchant: Merchant): Answers {
  const mine = mineOf(merchant)
  // Translates the word that the client sends into the stored value: "in" for account/newsOpt
  // stores newsoptin "1". A word that isn't in the table stores undefined.
  const set = (field: string, values: Record<string, unknown>) =>
    mine((account, datas: string) => void Object.assign(account.record, { [field]: values[datas] }))

  return {
    'account/editAccount': mine((account, datas) => {
      Object.assign(account.record, datas.account)
      // Comes after the assignment, so that a change of the last name alone is joined with the
      // first name already stored.
      account.record.name = `${account.record.firstname} ${account.record.lastname}`
      return { fields: datas.account }
    }),
    'account/setLanguage': mine((account, language) => void (account.record.language = language)),
    'account/newsOpt': set('newsoptin', { in: '1', out: '0' }),
    'account/confEmail': set('sendconfmail', { enable: '1', disable: '0' }),
    'account/pushNotifications': set('sendPushNotifications', { enable: '1', disable: '0' }),
    'account/linkSocialAccount': mine((account, { network, datas }) => {
      account.record.configs = { ...account.record.configs, social: { [network]: { id: datas.id } } }
      return undefined
    }),
    'account/unlinkSocialAccount': mine((account) => void delete account.record.configs?.social),
    'account/changeEmail': mine((account, { newEmail, password }) => {
      if (password !== account.password) return { result: 'error', message: 'password_mismatch' }
      // The bounce and the validation belonged to the former address, so both start anew together
      // with the new one. A wrong password has returned before this, with nothing changed.
      Object.assign(account.record, {
        email: newEmail,
        bounced: null,
        validation: { status: 'inProgress', statusid: '1' },
      })
      return { result: 'success', email: newEmail, bounced: null, validation: account.record.validation }
    }),
    'account/validateEmailAddress': mine((account) => {
      account.record.validation = { status: 'Completed', statusid: '3' }
      joinGuests(merchant, account)
      return { bounced: account.record.bounced, validation: account.record.validation }
    }),
    'account/changePass': mine((account, { changePass }) => {
      if (changePass.current !== account.password) return { result: 'error', message: 'current_password_mismatch' }
      account.password = changePass.newPass
      return { result: 'success' }
    }),

    'account/listOrders': mine((account, page?: { start?: number; limit?: number }) => {
      const { start = 0, limit = 10 } = page ?? {}
      // start is a time, not an offset; 0 sets no bound. With orders at 300, 200 and 100 and a
      // limit of 2, the first page holds 300 and 200, and start 200 then brings 100. The filter
      // also makes a new array, so sorting leaves the account alone.
      const older = Object.values(account.orders).filter(({ time }) => !start || time < start)
      return { orders: byId(older.sort((a, b) => b.time - a.time).slice(0, limit)), start, limit }
    }),
    'account/listFavs': mine((account) => ({
      orders: byId(Object.values(account.orders).filter(({ orderName }) => orderName)),
    })),
    'account/orders/getById': mine((account, { id }) => account.orders[id] ?? null),
    'account/orders/getLatest': mine(
      (account) => Object.values(account.orders).sort((a, b) => b.time - a.time)[0] ?? null,
    ),
    'orders/clearOrderName': mine((account, { id }) => void delete account.orders[id]?.orderName),

    'products/saveFavorite': mine((account, { alias, id, data }, { push, afterwards }) => {
      const favorite = { id: randomUUID(), productid: id, active: 1, data: { alias, id, data } }
      account.favorites.push(favorite)
      afterwards(() => push('products/savedFavoriteProducts', favorite))
      return undefined
    }),
    'products/deleteFavorite': mine((account, { id }, { push, afterwards }) => {
      // The favourite stays in the list and is only marked inactive, so its id can still be found
      // there.
      for (const favorite of account.favorites) if (favorite.id === id) favorite.active = 0
      afterwards(() => push('products/favoriteDeleted', { id }))
      return undefined
    }),
  }
}
