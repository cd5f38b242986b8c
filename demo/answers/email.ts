import type { EmailCheck, EmailVerdict } from '../../www/core/socket/protocol'

/** Typing errors that the server knows. */
const typos: Record<string, string> = {
  'gmial.com': 'gmail.com',
  'hotmial.com': 'hotmail.com',
  'outlok.com': 'outlook.com',
}

/** Verdicts by the address's parts: "taken@…" counts as known, "…@nowhere.example" is no domain. */
export function verdictOn({ value }: Pick<EmailCheck, 'value'>, known = false): EmailVerdict {
  const [name = '', domain = ''] = value.split('@')
  if (!name || !domain.includes('.')) return { result: 'invalid', code: 'syntax', value }
  if (domain === 'nowhere.example') return { result: 'invalid', code: 'domain_invalid', value }
  const meant = Object.hasOwn(typos, domain) ? `${name}@${typos[domain]}` : null
  return {
    result: 'valid',
    dblookup: known || name === 'taken' ? 'found' : 'not_found',
    mgres: { did_you_mean: meant },
    mxCheck:
      domain === 'full.example' ? { deliverable: '0', errorDetail: 'The mailbox is full' } : { deliverable: '1' },
    value,
  }
}
