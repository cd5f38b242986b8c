import type { ByLanguage } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { choiceId } from '../../fcts'
import type { Extras, ExtrasGroup, Inclusions, ProductChoice } from '../../protocol'

type GroupType = ExtrasGroup['type']

/** What the views of a product's choices depend on beside the product. */
export interface ChoiceSettings {
  language: string
  /** The buttons for halves show on every row that can be halved, and choose it. */
  hasHalvesAlways: boolean
}

export interface ExtraItemView {
  /** Its row in the group, counted without gaps. */
  irow: number
  id: string
}
export interface ExtrasGroupView extends Omit<ExtrasGroup, 'allowQty' | 'items' | 'label'> {
  /** Its place among the groups of the record, which names its fields wherever it is shown. */
  grow: number
  label: string
  halves: boolean
  allowQty: boolean
  /** The buttons for halves stand in for the mark of the row. */
  hideCheckbox: boolean
  /** More than one of its rows can be chosen. */
  isMultiple: boolean
  /** NaN where there is no limit. */
  maxUnitQty: number
  maxGroupQty: number
  maxItemExtrasQty: number
  items: ExtraItemView[]
}
export interface ConsolidatedGroupView {
  cgrow: number
  clabel: ByLanguage
  ctype: string
  cmaxUnitQty: string
  cmaxGroupQty: string
  groups: ExtrasGroupView[]
}
export interface ExtrasView extends Omit<Extras, 'groups' | 'maxExtras' | 'partyCombo'> {
  /** 0 where there is no limit. */
  maxExtras: number
  partyCombo?: { enabled: number; byGroup: { enabled: number } }
  groups: ExtrasGroupView[]
  /** Groups with common limits. */
  cGroups?: ConsolidatedGroupView[]
  showCustomizebutton?: true
}

export interface InclusionItemView {
  cgrow: number
  /** Its place in the record, gaps counted. */
  irow: number
  id: string
  /** Keeps the templates from finding the size of the whole product. */
  size: false
}
export interface InclusionsGroupView extends Omit<Inclusions['groups'][number], 'items' | 'label'> {
  grow: number
  label: string
  /** There is something to choose. */
  multipleItems: boolean
  items: InclusionItemView[]
}
export interface InclusionsView extends Omit<Inclusions, 'groups' | 'hideNotice'> {
  hideNotice?: Inclusions['hideNotice'] | false
  groups: InclusionsGroupView[]
}

/** The whole number that a record's field holds; 0 for none. */
const wholeNumber = (value: unknown): number => Number.parseInt(String(value), 10) || 0
const limitOf = (value: unknown): number => Number.parseInt(String(value), 10)

const textOf = (label: ByLanguage | string | undefined, language: string): string =>
  (typeof label === 'object' ? label?.[language] : label) ?? ''

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

/** The extras of a product as the templates take them. */
export function viewExtras(extras: Extras, settings: ChoiceSettings): ExtrasView {
  const { partyCombo } = extras
  const maxExtras = wholeNumber(extras.maxExtras)
  const views = (extras.groups ?? []).map((group, grow) =>
    isRecord(group) ? viewExtrasGroup(group, { grow, maxExtras }, settings) : group,
  )
  const view: ExtrasView = { ...extras, maxExtras, partyCombo: undefined, groups: views }
  if (partyCombo)
    view.partyCombo = {
      enabled: wholeNumber(partyCombo.enabled),
      byGroup: { enabled: wholeNumber(partyCombo.byGroup?.enabled) },
    }
  return consolidate(view)
}

function viewExtrasGroup(
  group: ExtrasGroup,
  place: { grow: number; maxExtras: number },
  { language, hasHalvesAlways }: ChoiceSettings,
): ExtrasGroupView {
  const halves = isOn(group.allowHalves)
  return {
    ...group,
    grow: place.grow,
    label: textOf(group.label, language),
    halves,
    hideCheckbox: halves && hasHalvesAlways,
    allowQty: !!group.allowQty && group.allowQty !== '0',
    isMultiple: group.type === 'multiple',
    maxUnitQty: limitOf(group.maxUnitQty),
    maxGroupQty: limitOf(group.maxGroupQty),
    maxItemExtrasQty: place.maxExtras,
    items: (group.items ?? []).flatMap((choice) => choiceId(choice) || []).map((id, irow) => ({ irow, id })),
  }
}

/** Moves the groups that have common limits out of the list, into those that hold the limits. */
function consolidate(view: ExtrasView): ExtrasView {
  const { consolidatedGroups } = view
  if (!isOn(consolidatedGroups?.enabled) || !consolidatedGroups?.groups?.length) return view
  const cGroups = consolidatedGroups.groups.map(
    ({ label, type, maxUnitQty, maxGroupQty }, cgrow): ConsolidatedGroupView => ({
      cgrow,
      clabel: label,
      ctype: type,
      cmaxUnitQty: maxUnitQty ?? '0',
      cmaxGroupQty: maxGroupQty ?? '0',
      groups: [],
    }),
  )
  const ownerOf = (group: ExtrasGroupView | null): ConsolidatedGroupView | undefined =>
    cGroups.find(({ cgrow }) => group?.consolidatedGroup === String(cgrow + 1))
  for (const group of view.groups) ownerOf(group)?.groups.push(group)
  for (const { ctype, groups } of cGroups) alignTypes(ctype, groups)
  return { ...view, cGroups, showCustomizebutton: true, groups: view.groups.filter((group) => !ownerOf(group)) }
}

/** What the customer may choose in a consolidated group decides on its first two members. */
function alignTypes(type: string, [first, second]: ExtrasGroupView[]): void {
  const set = (group: ExtrasGroupView | undefined, own: GroupType): void => {
    if (group) Object.assign(group, { type: own, isMultiple: own === 'multiple' })
  }
  if (type === 'mandatory') {
    const isSecond = first?.type !== 'mandatory' && second?.type === 'mandatory'
    set(first, isSecond ? 'single' : 'mandatory')
    set(second, isSecond ? 'mandatory' : 'single')
  } else if (type === 'single' || type === 'multiple') {
    set(first, type)
    set(second, type)
  }
}

/** What belongs to a product, as the templates take it. */
export function viewInclusions(inclusions: Inclusions, { language }: ChoiceSettings): InclusionsView {
  const groups = (inclusions.groups ?? []).flatMap((group, grow) => {
    const items = (group.items ?? []).flatMap((choice, irow) => {
      const id = choiceId(choice)
      return id ? { cgrow: grow, irow, id, size: false as const } : []
    })
    // A group without choices would wait for one for ever.
    return items.length
      ? { ...group, grow, label: textOf(group.label, language), multipleItems: items.length > 1, items }
      : []
  })
  return { ...inclusions, hideNotice: isOn(inclusions.hideNotice) && inclusions.hideNotice, groups }
}

export const viewHalves = <Halves extends { items: ProductChoice[] }>(halves: Halves): Halves => ({
  ...halves,
  items: halves.items.flatMap((choice) => choiceId(choice) || []).map((id) => ({ id })),
})

/** An extra with choices of its own: the row in which it stands numbers them. */
interface NestedView {
  grow?: unknown
  extras?: unknown
  inclusions?: unknown
}
type Group = Record<string, unknown> & { items?: ProductChoice[] }

const groupsOf = (part: unknown): Group[] => (part as { groups?: Group[] } | undefined)?.groups ?? []
const nestedItems = (items: ProductChoice[] = [], more = {}): object[] =>
  items.flatMap((choice, cirow) => (choiceId(choice) ? { cirow, id: choiceId(choice), ...more } : []))

/** Numbers the groups of extras within an extra. */
export function nestExtras<View extends NestedView>(view: View): View {
  for (const [cgrow, group] of groupsOf(view.extras).entries())
    Object.assign(group, {
      halves: isOn(group.allowHalves),
      allowQty: !!group.allowQty && group.allowQty !== '0',
      grow: view.grow,
      cgrow,
      items: nestedItems(group.items),
    })
  return view
}

/** Numbers the groups of inclusions within an extra. */
export function nestInclusions<View extends NestedView>(view: View): View {
  for (const [cgrow, group] of groupsOf(view.inclusions).entries())
    Object.assign(group, { grow: view.grow, cgrow, items: nestedItems(group.items, { size: false }) })
  return view
}
