/*
 * Checks the view of the address page against a small made-up site with one customer, one address
 * and one branch. The second half changes the address in the shared `vimo.datas` and builds the
 * view again, so it depends on the site opened before.
 */
import { expect, test } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { compile } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import '../../../account/account'
import '../../../home/home'
import { pageView } from './view'

test('a merchant’s own row of an address can tell where its branch is', () => {
  const branch = { id: 'b', name: 'Plateau', enabled: 1, online: true, address: { street: 'rue Rachel' } }
  const home = { id: 'home', street: 'rue Fabre', branch: { uid: 'b', zone: 'near' } }
  openSite({
    datas: { branchs: { b: branch }, user: { id: 'u', type: 'user', addresses: { home } } },
    modules: {
      account: { getUserPhone: () => '', addresses: { formView: () => ({}) } },
      branchs: {
        _fcts: { userCanView: () => true, checkStatus: { _init: () => ({ global: true }) } },
        functions: { branchOpenHoursForDay: () => ({ today: 'till 10' }), branchPhone: () => '' },
      },
      system: { getAvailableModes: () => [] },
    },
  })
  // `pageView` reads `_position` from this object, so it has to exist; being empty, it gives no
  // origin.
  vimo.functions.geoLocation = {} as never
  const own = compile(
    '{{#types}}{{#addresses}}{{#isResidential}}{{street}}: {{branch.name}}, {{branch.address.street}}, {{branch.hours.today}}{{/isResidential}}{{/addresses}}{{/types}}',
  )
  expect(own(pageView())).toBe('rue Fabre: Plateau, rue Rachel, till 10')

  // Nobody says that no branch delivers there before somebody has asked.
  const unasked = (address: object): unknown => {
    // The given fields come last, so even `branch: undefined` replaces the branch of `home`.
    vimo.datas.user!.addresses = { home: { ...home, ...address } }
    return pageView().types.flatMap(({ addresses }) =>
      addresses.map((row) => (row as { isUnasked?: boolean }).isUnasked),
    )
  }
  // The address names a branch that the site doesn't have, so a search in the past settles
  // nothing.
  expect(unasked({ branch: { uid: 'gone' }, lastgeocoderesult: 'SUCCESS' })).toEqual([true])
  // No branch is named but a result is there: somebody has asked, and none was found.
  expect(unasked({ branch: undefined, lastgeocoderesult: 'SUCCESS' })).toEqual([false])
})
