import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import type { BuilderGroup, BuilderStep } from '../../protocol'
import { products } from '../../view'
import type { DialogView } from '../form/views'
import { choiceOf, type GroupLimits, limitsOf } from '../rules/builder'

/** A product on offer: its view, with its place in the group. */
interface CandidateView extends DialogView {
  irow: number
}
interface GroupView extends Omit<BuilderGroup, 'items' | 'limits'> {
  sgrow: number
  /** Its products cost nothing. */
  free: boolean
  layout_grid: boolean
  layout_list: boolean
  /** Its products are ticked. */
  isCheck: boolean
  /** One is chosen from a list. */
  isRadio: boolean
  isMandatory: boolean
  /** The last group of the last step. */
  lastOfAll: boolean
  limits: { lower: number | false; upper: number }
  items: (CandidateView | { id: string; irow: number })[]
}
interface StepView extends Omit<BuilderStep, 'groups'> {
  /** Its place, and the number that the customer reads. */
  step: number
  cnt: number
  /** 1 when another one follows. */
  nextStep: 0 | 1
  groups: GroupView[]
}
export interface BuilderView extends Omit<ProductRecord, 'builder'> {
  builder?: Omit<NonNullable<ProductRecord['builder']>, 'steps'> & { steps: StepView[] }
}

/** A copy of the product's record, in which the templates find finished values. */
export function buildObject(product: ProductRecord): BuilderView {
  const { builder, ...copy } = structuredClone(product)
  if (!builder) return copy
  const steps = (builder.steps ?? []).map((step, index, { length }): StepView => {
    const isLast = index === length - 1
    const groups = step.groups.map((group, sgrow) =>
      viewGroup(group, sgrow, isLast && sgrow === step.groups.length - 1),
    )
    return { ...step, step: index, cnt: index + 1, nextStep: isLast ? 0 : 1, groups }
  })
  return { ...copy, builder: { ...builder, steps } }
}

function viewGroup(group: BuilderGroup, sgrow: number, lastOfAll: boolean): GroupView {
  const choice = choiceOf(group)
  if (!choice) vimo.log('C', ['Product builder group type not managed.', group.type])
  const { lower, upper }: GroupLimits = limitsOf(group)
  const isGrid = group.display === 'grid'
  return {
    ...group,
    sgrow,
    free: isOn(group.forcePriceZero),
    layout_grid: isGrid,
    layout_list: !isGrid,
    isCheck: choice === 'check',
    isRadio: choice === 'radio',
    isMandatory: group.type === 'mandatory',
    lastOfAll,
    limits: { lower: lower || false, upper },
    items: group.items.map(({ id }, irow) => viewCandidate(id, irow, sgrow)),
  }
}

/** What can be chosen for a candidate is numbered by the place of the candidate itself. */
function viewCandidate(id: string, irow: number, grow: number): GroupView['items'][number] {
  const { mapProduct } = products.customizeModal
  const view = mapProduct.full(id)
  return view ? mapProduct.remapChilds._init({ ...view, grow, irow }) : { id, irow }
}
