/*
 * Runs the customer's own page: it sends away whoever has no account to show, renders the profile
 * and then binds the buttons in the fresh markup. A click changes the record in vimo.datas.user
 * and the hidden attributes of the blocks concerned, without rendering the page again. The
 * dialogs, the cards and the check of the e-mail address belong to other modules, which are
 * reached through the shared account object when they are needed.
 */
import '../../wallet'
import '../prepaid/template'
import './email'
import './template'
import { forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import type { CustomerRecord } from '../../../../core/records'
import { request } from '../../../../core/request'
import { signInAt, signOutAt } from '../../../../core/social'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { account } from '../../account'
import { profileView } from './view'

const show = screen({
  title: () => textOf('account.title'),
  elsewhere() {
    // A guest has no profile and is led to the address step of the cart. Whoever has no id must
    // sign in. For a customer with an id the result is false, which names no other place.
    const { user } = vimo.datas
    if (user?.type === 'guest') return '#!/cart/selectAddress/force'
    return !user?.id && '#!/signin'
  },
  markup: () => render('account_base', () => template.account.base(), profileView(vimo.datas.user ?? {})),
  bind() {
    // The template delivers the labels of the e-mail address hidden, so one appears only after
    // this call.
    account.validateEmailAddress.display()
    account.base.binding.general()
    account.cards.list()
    account.prepaid.init()
  },
})

/** What each switch tells the server, and where the customer's record keeps it. */
const preferences: Record<string, { field: keyof CustomerRecord; tell: (on: boolean) => boolean }> = {
  newsletter: {
    field: 'newsoptin',
    // The answer tells whether the request was taken on; turn() changes nothing on the page or in
    // the record until it has seen it.
    tell: (on) => request('account/newsOpt', on ? 'in' : 'out', undefined, 'once'),
  },
  confEmail: {
    field: 'sendconfmail',
    tell: (on) => request('account/confEmail', on ? 'enable' : 'disable', undefined, 'once'),
  },
  pushNotifications: {
    field: 'sendPushNotifications',
    tell: (on) => request('account/pushNotifications', on ? 'enable' : 'disable', undefined, 'once'),
  },
}

function turn(block: JQuery): void {
  // The class tells both the preference and the state it shows: "preference newsletter_off" gives
  // newsletter and off, so the click means on. The name has to be a key of preferences.
  const [, name = '', state] = /(\w+)_(on|off)/.exec(block.attr('class') ?? '') ?? []
  const isOn = state === 'off'
  const { field, tell } = preferences[name]!
  if (!tell(isOn)) return void vimo.toastr('warning', textOf('account.charging.offline'))
  // Kept as "1" or "0", the form that preferencesOf reads. The text "0" is truthy in itself, but
  // counts as off there.
  Object.assign(vimo.datas.user!, { [field]: isOn ? '1' : '0' })
  const other = block
    .attr('hidden', '')
    .siblings(`.${name}_${isOn ? 'on' : 'off'}`)
    .removeAttr('hidden')
  // The button just clicked is now hidden and can't hold the focus, so its counterpart takes it
  // and keyboard users stay where they were.
  other.find('button').trigger('focus')
}

const facebook = {
  link(): void {
    const keep = forVisitor(({ profile, token }: Awaited<ReturnType<typeof signInAt>>) => {
      vimo.datas.facebook = profile
      // The customer's record keeps just the id, while the server gets the whole profile together
      // with the token.
      keepLink({ id: profile.id })
      request('account/linkSocialAccount', { network: 'facebook', datas: profile, token })
    })
    // He may have given up at the network's page.
    const giveUp = (error?: Error): void => vimo.log('W', `account.linkSocialAccount: ${error?.message ?? ''}`)
    // As the second argument of then, giveUp hears of a failed sign-in only, not of an error
    // thrown inside keep.
    signInAt('facebook').then(keep, giveUp)
  },
  unlink(): void {
    delete vimo.datas.facebook
    keepLink(undefined)
    request('account/unlinkSocialAccount', { network: 'facebook' })
    // Page, record and server have been dealt with by now, so a failure at the network is merely
    // logged.
    signOutAt('facebook').catch((error: Error) => vimo.log('W', `account.unlinkSocialAccount: ${error?.message ?? ''}`))
  },
}

/**
 * Needs a customer in vimo.datas. The nested copies keep his other settings and networks, also
 * where configs is still missing. With a link the first button hides and the second shows;
 * undefined turns that round.
 */
function keepLink(link?: { id?: string }): void {
  const user = vimo.datas.user!
  user.configs = { ...user.configs, social: { ...user.configs?.social, facebook: link } }
  $('.socialMediaLogin .link').attr('hidden', link ? '' : null)
  $('.socialMediaLogin .unlink').attr('hidden', link ? null : '')
}

/**
 * Former handlers of this namespace go first, so binding twice doesn't act twice. An element that
 * matches two of the selectors keeps the last action only. Just the elements present at the time
 * of the call are reached.
 */
const onClick = (button: string, act: (button: JQuery) => unknown): void =>
  void $(button)
    .off('.profile')
    .on('click.profile', (event) => {
      event.preventDefault()
      // A click may land on the icon inside a button; currentTarget is still the button itself.
      act($(event.currentTarget))
    })

/** Lets the buttons of the page do what they say. A merchant's template may place them elsewhere. */
const binding = {
  // Stands apart from general() because it runs again whenever the popover has put its content
  // into the page: buttons in there don't exist earlier.
  account: (): void => onClick('.accountOptions', () => account.options.init()),

  general(): void {
    binding.account()
    onClick('.preference button', (button) => turn(button.closest('.preference')))
    onClick('.validateEmailNow', () => account.validateEmailAddress._init())
    onClick('.changePassword', () => account.options.changePass._init())
    onClick('.changeEmail', () => account.options.changeEmail._init())
    onClick('.addCreditcard', () => account.cards.add.modal())
    onClick('.userSocialAccounts .link', facebook.link)
    onClick('.userSocialAccounts .unlink', facebook.unlink)
    const { getLocale } = vimo.functions.language
    $('.whyAddBirthday')
      .popover({
        placement: 'bottom',
        html: true,
        // Given as functions, title and content are looked up when the popover opens, not when the
        // page is bound.
        title: () => getLocale('account.birthday.title'),
        content: () => getLocale('account.birthday.text'),
      })
      .on('inserted.bs.popover', binding.account)
  },
}

const base = { show, binding }

join(account, { base })

declare module '../../../../core/vimo' {
  interface AccountModules {
    /** The customer's own page. */
    base: typeof base
  }
}
