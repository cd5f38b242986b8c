/*
 * Decides which tabs of a product's form are hidden because they have nothing to show or are
 * switched off.
 */
import { isOn, isTurnedOff, type Switch } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import type { NutritionFacts, ProductInfos } from '../../protocol'
import { productAt } from '../../status'

/** Product, branch and site let their customers see nutrition facts. */
export function showsNutrition(id: string): boolean {
  const { branchs, cart, options } = vimo.datas
  const facts = productAt(id)?.infos?.nutritionfacts as { enabled?: unknown } | undefined
  const switches = [
    facts?.enabled,
    branchs[cart.branch ?? '']?.configs?.display?.nutritionfacts?.enabled,
    options.configs?.menu?.nutritionfacts?.enabled,
  ]
  // One switch that is turned off is enough: with product and branch on but the site off, the
  // facts stay hidden.
  return !switches.some(isTurnedOff)
}

interface Facts {
  allergies: ProductInfos['allergies'] | false
  /** Nutrition facts. */
  bin: NutritionFacts | false
  id: string
}

/** Leaves the tabs of a form that have something to say. */
export function hideTabs(e: JQuery, { allergies, bin, id }: Facts): void {
  // Tabs are only hidden here, never shown again, so this belongs after the form has been drawn.
  const tabs = e.find('.nav-tabs')
  if (!bin || !showsNutrition(id)) tabs.find('.nutritional').hide()
  if (!allergies) tabs.find('.allergies').hide()
  // Without the information dialog the whole bar goes, whatever the single tabs have to say.
  if (!isOn(vimo.datas.options.menu?.infosModal?.enabled)) tabs.hide()
}

declare module '../../../../core/records' {
  interface SiteOptions {
    configs?: { menu?: { nutritionfacts?: { enabled?: Switch } } }
  }
}
