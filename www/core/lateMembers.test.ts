/*
 * Expands a table of module and member names into one test apiece. Each test starts from an empty
 * module registry, opens the fixture's site, runs the system script and follows one member through
 * its change: `isLate` holds for it at first, `fetchLate` is awaited, and then the same property
 * is defined and no longer late.
 */
import { expect, test, vi } from 'vitest'

vi.mock('./start', () => ({}))
vi.mock('../_modules/system/ahead', () => ({ fetchFirstScreen() {} }))

/** Public members that no line of `later` names. A script from outside may call each of them first. */
const members = {
  account: ['base', 'validateEmailAddress'],
  cart: ['_setMaxQty', 'calculate', 'code_promo', 'customers', 'formatForDisplay', 'items', 'nutrition', 'updateParts'],
  checkout: ['_designer', '_init', 'checkLastOrder', 'stopCheckout', 'validate'],
  home: ['_chooseBranch', '_onBranchSelect', 'askAnonymousInfos', 'bindForms', 'branchList', 'drawMap', 'selectMode'],
  promos: ['apply', 'discount', 'freeDeliv', 'twoForOne', 'xaty', 'xfory'],
  signin: ['_signUp', 'addressMatch', 'bindEmailCheck', 'bindSigninForm', 'bindSignupForm', 'passwordReset', 'social'],
  signup: ['createAccount', 'load', 'registerGuest'],
}
const cases = Object.entries(members).flatMap(([module, names]) => names.map((name) => [module, name] as const))

// Each case loads the whole client anew.
test.each(cases)('%s.%s comes with the file that is fetched for it', { timeout: 30_000 }, async (module, name) => {
  vi.resetModules()
  // Imported after the reset, so that `vimo` and `isLate` come from the same module instances that
  // `./main` fills.
  const { openSite } = await import('./fixture')
  openSite()
  await import('./main')
  const { vimo } = await import('./vimo')
  const { fetchLate, isLate } = await import('./late')
  const owner = vimo.modules[module as keyof typeof members] as unknown as Record<string, unknown>
  expect(isLate(owner[name])).toBe(true)
  await fetchLate(owner[name])
  // Read from the owner again, because a value taken before the fetch would still be the late one.
  expect(owner[name]).toBeDefined()
  expect(isLate(owner[name])).toBe(false)
})
