import { vimo } from '../../../../core/vimo'
import type { NutritionFacts } from '../../protocol'

/** What a person needs of each nutrient in a day, as Canadian labels reckon. */
const needs: Record<string, number> = {
  Calcium: 1100,
  Cholesterol: 300,
  Fibers: 25,
  Iron: 14,
  SatFat: 20,
  Sodium: 2400,
  TotalCarb: 300,
  TotalFat: 65,
  TransFat: 20,
  VitaminA: 1000,
  VitaminC: 60,
}

/** Adds to nutrients, in place, how much of a day's need they are. */
export function nutritionalFacts<Facts extends NutritionFacts>(nutrients: Facts): Facts {
  for (const [name, need] of Object.entries(needs)) {
    const nutrient = nutrients[name]
    if (nutrient?.value) nutrient.dailyValue = vimo.functions.dailyValue(nutrient.value, need)
  }
  return nutrients
}
