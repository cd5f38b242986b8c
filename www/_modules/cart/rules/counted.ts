import type { SiteOptions } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toCents } from '../../../core/rules/money'

/** The site counts in loyalty points instead of money. */
const countsPoints = ({ loyalty }: SiteOptions): boolean => isOn(loyalty?.usePoints?.enabled)

/**
 * An amount as the site counts it: there are no parts of a point, neither on the page nor in what is due. Each amount is counted
 * where it arises, so that what a customer reads adds up to what he pays.
 */
export const counted = (amount: number, options: SiteOptions): number =>
  countsPoints(options) ? Math.trunc(toCents(amount)) : amount
