/** An extra on offer. */
export interface Row {
  isChosen: boolean
  /** How many of it, when it is chosen. */
  qty: number
}

/** Extras that share limits; 0 is no limit. */
export interface Limits {
  /** Of all together. */
  most: number
  /** Of any one extra. */
  unitMost: number
}
export interface Group extends Limits {
  rows: Row[]
  /** A click on another row takes the place of the one that is chosen: it needs no room of its own. */
  isExchanged?: boolean
  /** Index of the consolidated group that it belongs to. */
  bundle?: number
}

interface RowVerdict {
  /** It can't be chosen now. */
  isMuted: boolean
  /** There can't be more of it. */
  isMaxed: boolean
  /** The most that its quantity can be raised to. */
  max?: number
  /** The most that there may be of it beside what else is chosen, however it gets there. */
  most: number
}
export interface LimitVerdict {
  /** The product takes no more extras. */
  isFull: boolean
  bundles: { isFull: boolean }[]
  groups: { isFull: boolean; rows: RowVerdict[] }[]
}

/** How many extras are chosen among some rows. */
export const countChosen = (rows: Row[]): number =>
  rows.reduce((sum, { isChosen, qty }) => sum + (isChosen ? qty : 0), 0)

export const isReached = (count: number, most: number): boolean => most > 0 && count >= most

/** What a limit leaves for one of those that share it. */
const roomFor = (qty: number, count: number, most: number): number =>
  most > 0 ? most - (count - qty) : Number.POSITIVE_INFINITY

/** What the limits of a product's extras leave to choose. */
export function judgeLimits(groups: Group[], bundles: Limits[], mostOfAll: number): LimitVerdict {
  const countIn = (some: Group[]): number => countChosen(some.flatMap(({ rows }) => rows))
  const countOfAll = countIn(groups)
  const isFull = isReached(countOfAll, mostOfAll)
  const judged = bundles.map(({ most }, row) => {
    const count = countIn(groups.filter(({ bundle }) => bundle === row))
    return { count, most, isFull: isReached(count, most) }
  })
  return {
    isFull,
    bundles: judged,
    groups: groups.map((group) => {
      const count = countChosen(group.rows)
      const isGroupFull = isReached(count, group.most)
      const bundle = judged[group.bundle ?? -1]
      const isClosed = isFull || isGroupFull || !!bundle?.isFull
      const unitMosts = [group.unitMost, bundles[group.bundle ?? -1]?.unitMost ?? 0].filter((most) => most > 0)
      const unitMost = unitMosts.length ? Math.min(...unitMosts) : undefined
      return {
        isFull: isGroupFull,
        rows: group.rows.map(({ isChosen, qty }) => ({
          isMuted: isClosed && !isChosen && !group.isExchanged,
          isMaxed: isChosen && unitMost !== undefined && qty >= unitMost,
          max: isClosed && isChosen ? qty : unitMost,
          most: Math.max(
            1,
            Math.min(
              unitMost ?? Number.POSITIVE_INFINITY,
              roomFor(qty, count, group.most),
              roomFor(qty, countOfAll, mostOfAll),
              bundle ? roomFor(qty, bundle.count, bundle.most) : Number.POSITIVE_INFINITY,
            ),
          ),
        })),
      }
    }),
  }
}

/**
 * Whether a party combo has as many extras as products, in all or, with `byGroup`, in each group; and the count to show
 * at each group.
 */
export function judgeCombo(
  groups: Row[][],
  qty: number,
  byGroup: boolean,
): { isComplete: boolean; groups: { count: number; isRight: boolean }[] } {
  const counts = groups.map(countChosen)
  const total = counts.reduce((sum, count) => sum + count, 0)
  const judged = counts.map((own) => {
    const count = byGroup ? own : total
    return { count, isRight: count === qty }
  })
  return { isComplete: byGroup ? judged.every(({ isRight }) => isRight) : total === qty, groups: judged }
}
