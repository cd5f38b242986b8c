import type { SiteOptions } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { toNumber } from '../../../../core/rules/money'

/** An amount in whole cents: 19.99 is 1999. */
export const cents = (amount: unknown): number => Math.round(toNumber(amount) * 100)

/** The public key of the card window: that for trying out in development, or when the site says so. */
export function cardKey(
  { keys, env }: { keys?: { stripe?: { live?: string; dev?: string } }; env?: string },
  { payment }: SiteOptions,
): string | undefined {
  const isTrial = env === 'dev' || isOn(payment?.stripe?.testMode)
  return isTrial ? keys?.stripe?.dev : keys?.stripe?.live
}

/** What the wallet's button calls its surroundings, with the client's id for each. */
export function walletSettings({ payment }: SiteOptions): { env: string; client: Record<string, string> } {
  const { env = '', api } = payment?.paypal ?? {}
  const client = { ...api?.clientid }
  if (client.live) client.production = client.live
  return { env: env === 'live' ? 'production' : env, client }
}
