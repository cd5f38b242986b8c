/*
 * Checks that the rows of a search keep to the branches that the customer's account is allowed.
 */
import { expect, test } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/time/serverClock'
import { vimo } from '../../core/vimo'
import '../branchs/branchs'
import './home'
import { branchList } from './branchList'

test('a search offers no branch that is not open to the account of the customer', () => {
  const menu = { accountRequired: { enabled: '1' }, accountsNeedApproval: { enabled: '1' } }
  const branchs = { a: { id: 'a' }, b: { id: 'b' }, c: { id: 'c' } }
  openSite({ datas: { branchs, options: { menu } } })
  const found = (allowedBranchs: string[]): string[] => {
    vimo.datas.user = { id: 'u', type: 'user', accountConfig: { allowedBranchs } }
    return branchList.rowsOf({ items: [{ id: 'a' }, { id: 'c' }] as never }).map(({ id }) => id)
  }
  // The search finds a and c. Here b is allowed but not found, and c is found but not allowed,
  // which leaves a.
  expect(found(['a', 'b'])).toEqual(['a'])
  expect(found(['all'])).toEqual(['a', 'c'])
})
