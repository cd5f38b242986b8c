import { $ } from '../../core/dom'
import { atHand, join } from '../../core/late'
import { attributes, escapeMarkup } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { currentRoute, isFilled } from '../../core/state'
import { render, template } from '../../core/templates'
import { slideDown, slideUp } from '../../core/ui/motion'
import { vimo } from '../../core/vimo'
import { hasZones } from '../branchs/zones'
import { categoriesOf } from '../categories/view'
import { calendar } from './calendar'
import { type Availability, formatForDisplay, type PromoCategoryNode, type PromoOptionLine } from './details'
import type { AppliedPromo, PromoRecord, PromoType } from './protocol'
import { dayOf, isOnOffer } from './rules/availability'
import './pageTemplate'

/** A promotion as its panel shows it. */
export interface PromoDetails {
  id: string
  type: PromoType
  /** What catches the eye: the discount, or else the icon of its type. */
  saving: string | false
  picture: string
  /** Markup. */
  name: string
  description: string | false
  availability: Availability
  categories?: PromoCategoryNode[]
  modes: string[]
  options: PromoOptionLine[]
  isInCart: AppliedPromo | false
  mustSignIn: boolean
  /** The customer has used it up. */
  expired: boolean
}

/** The page of the promotions, with one of them open if it is named. */
function show(id?: string): void {
  const { cart } = vimo.datas
  cart.category = 'promos'
  const [page, section, third] = currentRoute().split('/')
  if (page !== 'category' || section !== 'promos') {
    vimo.log('promo.show() called from other page; goto #!/category/promos')
    const wanted = id ?? third
    location.hash = `#!/category/promos${wanted ? `/${wanted}` : ''}`
    return
  }
  open(id ?? (vimo.isUUID(third) ? third : undefined))
}

const open = screen({
  title: () => '<span vimo-lang="promos.label"></span>',
  isPartial: true,
  isReady: (_wanted?: string) => isFilled(categoriesOf()) && !!promotions(),
  markup: () => (drawn = textOf()),
  bind(_page, wanted) {
    const headings = bindList()
    const heading = headingOf(headings, wanted)
    if (!heading.length) return
    toggle(headings, heading)
    vimo.scrollTo(heading, 500)
  },
})

const promotions = (): Record<string, PromoRecord> | undefined => promos._datas.promos[vimo.cfg.site.id]

/** The list as it was drawn last. */
let drawn = ''

function textOf(): string {
  const activePromos = listed()
  const view = { activePromos, hasPromos: activePromos.length > 0 }
  return render('activePromos', () => template.promos.activePromos.show(), view)
}

/** Opens and closes the panels of the list. Returns their headings. */
function bindList(): JQuery {
  const list = $('#promoListPage')
  const headings = list.find('.promoHeading')
  list.on('click', '.panel-heading', (event) => {
    // The label that leads to the sign-in is a link of its own.
    if ($(event.target).closest('a:not(.promoHeading)').length) return
    event.preventDefault()
    toggle(headings, $(event.currentTarget).find('.promoHeading'))
  })
  return headings
}

const headingOf = (headings: JQuery, id?: string): JQuery => headings.filter((_, { dataset }) => dataset.promoid === id)

/** Opens a panel and closes the others, or closes it. */
function toggle(headings: JQuery, heading: JQuery): void {
  const isOpen = heading.attr('aria-expanded') === 'true'
  const open = headings.filter('[aria-expanded="true"]').add(heading)
  open.attr('aria-expanded', 'false').find('.chevron').removeClass('fa-chevron-up').addClass('fa-chevron-down')
  const bodyOf = (links: JQuery): JQuery => links.closest('.panel').children('.promoDesc')
  void slideUp(bodyOf(open.not(isOpen ? [] : heading)))
  if (isOpen) return
  heading.attr('aria-expanded', 'true').find('.chevron').removeClass('fa-chevron-down').addClass('fa-chevron-up')
  void slideDown(bodyOf(heading))
}

/** The promotions that run at the branch of the cart: those in the cart first, and what the customer can't have as he is last. */
function listed(): PromoDetails[] {
  const running = Object.values(promotions() ?? {}).filter(
    // A carrier is paid whatever the shop promises.
    (promo) => promo && (promo.data?.type !== 'freeDeliv' || hasZones()) && isOnOffer(promo, vimo.datas.cart, calendar),
  )
  const rank = ({ isInCart, mustSignIn, expired }: PromoDetails): number =>
    isInCart ? 0 : expired ? 3 : mustSignIn ? 2 : 1
  return running.map(detailsOf).sort((one, other) => rank(one) - rank(other))
}

const pictures: Record<PromoType, string> = {
  discount: 'tag',
  freeDeliv: 'truck',
  freeWith: 'gift',
  twoForOne: 'clone',
  xaty: 'sort-amount-desc',
  xfory: 'tags',
}

function detailsOf(promo: PromoRecord): PromoDetails {
  const { cart, user } = vimo.datas
  const { id, data } = promo
  const own = atHand(promos.formatForDisplay)
  const texts = data.locales?.[vimo.cfg.language]
  const text = (field: 'name' | 'description'): string =>
    `<span${attributes({ 'vimo-lang': `vimo.modules.promos._datas.promos.${vimo.cfg.site.id}.${id}.data.locales.%LANG%.${field}` })}></span>`
  const options = own.options(promo)
  return {
    id,
    type: data.type,
    saving: options.find(({ benefit }) => benefit)?.benefit ?? false,
    picture: pictures[data.type],
    name: texts?.name ? text('name') : escapeMarkup(promo.name),
    description: Object.values(data.locales ?? {}).some(({ description }) => description) && text('description'),
    availability: inWholeDays(own.availability(promo)),
    categories: own.categories(promo),
    modes: own.modes(promo),
    options,
    isInCart: cart.promos?.[id] ?? false,
    // Only a promotion for first orders needs to know who orders.
    mustSignIn: (!user?.id || !!cart.guestInfos) && data.restrictions?.firstorderonly === 'true',
    expired: isUsedUp(promo),
  }
}

/** A promotion runs until the end of its last day, whatever hour the merchant's dates name. */
function inWholeDays(availability: Availability): Availability {
  if ('always' in availability) return availability
  const write = (date: string, time: string): string => date && `${dayOf(date, calendar.clock)} ${time}`
  return {
    custom: availability.custom.map(({ days, from, to }) => ({
      days,
      from: write(from, '00:00'),
      to: write(to, '23:59'),
    })),
  }
}

function isUsedUp({ id, data }: PromoRecord): boolean {
  const { user, userOrders } = vimo.datas
  const { firstorderonly, onetimeperaccount } = data.restrictions ?? {}
  // The cart goes by the orders that have gone through, as soon as their number has come.
  const { completed } = user?.stats?.orders?.total ?? {}
  const hasOrdered = completed === undefined ? isFilled(userOrders as object) : Number(completed) > 0
  if (firstorderonly === 'true' && hasOrdered) return true
  return onetimeperaccount === 'true' && !!user?.stats?.usedPromos?.[id]
}

/** Brings the list in line with the order and with what is on offer. What is open stays open. */
function follow(): void {
  const former = $('#promoListPage .promoHeading')
  // The list may also stand there until the next page comes, or wait behind it.
  if (!$('#promoListPage').length || !currentRoute().startsWith('category/promos')) return
  const text = textOf()
  if (text === drawn) return
  const focused = former.filter(':focus').attr('data-promoid')
  const open = former.filter('[aria-expanded="true"]').attr('data-promoid')
  vimo.modules.system.outContent((drawn = text))
  const headings = bindList()
  const heading = headingOf(headings, open).attr('aria-expanded', 'true')
  heading.find('.chevron').removeClass('fa-chevron-down').addClass('fa-chevron-up')
  heading.closest('.panel').children('.promoDesc').show()
  headingOf(headings, focused).get(0)?.focus({ preventScroll: true })
}

// Prices within the tables are plain texts.
vimo.functions.language.onChange(follow)

const members = { follow, formatForDisplay, show }
const promos: typeof vimo.modules.promos = join(vimo.modules.promos, members)

export type PageMembers = typeof members
