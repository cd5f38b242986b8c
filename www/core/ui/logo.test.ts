/*
 * Checks which logo `getLogo` picks from the site's options and the configuration of the cart's
 * branch, both as a full record and as an id alone.
 */
import { expect, test } from 'vitest'
import { openSite } from '../fixture'
import { vimo } from '../vimo'
import './logo'

const logoInfos = { mimetype: 'image/svg+xml' }
// Each row gives the site's options, the branch's logo, `forceMain`, and the expected id and type.
// A bare id such as `own` brings no type, so the site's `image/svg+xml` is used.
test.each([
  ['the site has none', { logo: 'none' }, undefined, false, null],
  ['the site has one', { logo: 'site', logoInfos }, undefined, false, ['site', 'image/svg+xml']],
  ['the branch has its own', { logo: 'none' }, { id: 'own', mimetype: 'image/png' }, false, ['own', 'image/png']],
  ['the branch names an id', { logo: 'site', logoInfos }, 'own', false, ['own', 'image/svg+xml']],
  ['the branch takes that of the site', { logo: 'site' }, 'default', false, ['site', '']],
  ['the site is asked for', { logo: 'site' }, 'own', true, ['site', '']],
])('logo when %s', (_when, options, logo, forceMain, expected) => {
  openSite({ datas: { options, cart: { branch: 'b' }, branchs: { b: { id: 'b', configs: { logo } } } } })
  const found = vimo.layout.getLogo({ forceMain })
  expect(found && [found.imageid, found.imageInfos.mimetype]).toEqual(expected)
  expect(vimo.layout.getLogo({ forceMain, idOnly: true })).toBe(expected?.[0] ?? null)
})
