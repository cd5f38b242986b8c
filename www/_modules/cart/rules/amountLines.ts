import { type Amount, type TaxLine, toFixed, toNumber } from '../../../core/rules/money'

/** One line of a summary. */
export interface AmountLine {
  /** The class of the line, by which merchants' templates, scripts and style sheets know it. */
  name: string
  /** What else stands in its `class`. */
  more: string
  /** Path of its text. */
  label: string
  /** What it is a part of, in per cent, behind the text. */
  rate: string | false
  /** The tax that it is for. */
  code: string | false
  /** "-" where it is taken off. */
  sign: '-' | ''
  amount: string
  /** Path of what stands in place of the amount while nobody knows it. */
  open: string | false
  isTip: boolean
  /** A promotion has lowered it. */
  isReduced: boolean
  /** It says something: what comes to nothing mostly doesn't. */
  isShown: boolean
}

/** What is summed up: the cart, the order of one of its people, or an order that has left (`sumsOf`). */
export interface Sums {
  subtotal?: Amount
  deliveryFees?: Amount
  /** The delivery has its line also where it costs nothing. */
  isDelivered?: boolean
  /** A promotion has lowered its price. */
  isFeeReduced?: boolean
  /** Nobody knows yet what it costs. */
  isFeeOpen?: boolean
  discount?: Amount
  taxlist?: Pick<TaxLine, 'code' | 'ratetext' | 'amount'>[]
  tip?: Amount
  total?: Amount
  depositpct?: Amount
  depositamt?: Amount
  /** What has been paid already, and what is left to pay. */
  paid?: Amount
  due?: Amount
}

type Details = Partial<Omit<AmountLine, 'name' | 'label' | 'amount'>>

/** A line, unless the summary has no such amount. */
function line(name: string, label: string, amount: unknown, details: Details = {}): AmountLine[] {
  if (amount === undefined) return []
  const plain = { more: '', rate: false, code: false, sign: '', open: false, isTip: false, isReduced: false } as const
  return [{ ...plain, name, label, amount: toFixed(toNumber(amount), 2), isShown: toNumber(amount) !== 0, ...details }]
}

const always = { isShown: true }

/** What is ordered and brought, before taxes: fees have their lines here. */
const netLines = ({ subtotal, deliveryFees, discount, isDelivered, isFeeOpen, isFeeReduced }: Sums): AmountLine[] => [
  ...line('subtotal', 'cart.table.resume.subtotal.label', subtotal, always),
  ...line('deliveryFees', 'cart.delivery.label', deliveryFees, {
    more: 'deliveryfees',
    open: !!isFeeOpen && 'shipping.open',
    isReduced: !!isFeeReduced,
    ...(isDelivered !== undefined && { isShown: isDelivered }),
  }),
  ...line('discount', 'cart.discountTotal.label', discount, { sign: '-' }),
]

/** Every amount that a summary shows, from top to bottom, wherever it stands. */
export function amountLines(sums: Sums): AmountLine[] {
  const { discount, taxlist = [], tip, total, depositpct, depositamt, paid, due } = sums
  const net = netLines(sums)
  const sum = net.reduce((before, { sign, amount }) => before + (sign ? -amount : +amount), 0)
  return [
    ...net,
    ...line('cartSubtotalAfterPromo', 'cart.subtotal.afterPromo', discount === undefined ? undefined : sum, {
      isShown: toNumber(discount) > 0,
    }),
    ...taxlist.flatMap(({ code, ratetext: rate, amount }) =>
      line('tax', `system.taxs.${code}`, amount, { code, rate, ...always }),
    ),
    ...line('tip', 'cart.table.resume.tip.label', tip, { isTip: true }),
    ...line('total', 'cart.table.resume.total.label', total, always),
    ...line('deposit', 'cart.table.resume.deposit.label', depositamt, { rate: `${depositpct}%`, ...always }),
    ...line('amount_paid', 'cart.table.resume.paid.label', paid),
    ...line('amount_due', 'cart.table.resume.due.label', due),
  ]
}

/** Those of the small carts, whose subtotal stands by itself. */
export const smallLines = (sums: Sums): AmountLine[] => netLines({ ...sums, subtotal: undefined })
