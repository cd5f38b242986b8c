import { expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { vimo } from '../../core/vimo'
import { branchRules } from '../branchs/fcts'
import './account'

test('an approved customer sees the menu before the list of branches has come, one without a branch never', () => {
  const menu = { accountRequired: { enabled: '1' }, accountsNeedApproval: { enabled: '1' } }
  openSite({ datas: { options: { menu } } })
  const { datas, modules } = vimo
  modules.branchs = { _fcts: branchRules({ datas, now: vi.fn(), log: vi.fn() }) } as typeof modules.branchs
  const sees = (allowedBranchs: string[]): boolean => {
    datas.user = { id: 'c', type: 'user', accountStatus: 'active', accountConfig: { allowedBranchs } }
    return modules.account._fcts.canSeeMenu()
  }
  const both = (): boolean[] => [sees(['all']), sees([])]
  expect(both()).toEqual([true, false])
  datas.branchs = { a: { id: 'a' }, b: { id: 'b' } } as unknown as typeof datas.branchs
  expect(both()).toEqual([true, false])
})
