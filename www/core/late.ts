import { fetchPart, isLoaded, isToldByCaller, openPart } from './parts'
import { vimo } from './vimo'

// What a file brings that loads when it is first used. It can be called, replaced and wrapped from the first moment.

type Group = Record<string, unknown>
type Load = () => Promise<unknown>
const isGroup = (value: unknown): value is Group => typeof value === 'object' && value !== null && !Array.isArray(value)

/** A member that has been named before its file has brought it. */
interface Place {
  /** Stands for the member: it can be called and has every member that it is asked for. */
  stand: object
  /** What others have put under it meanwhile. */
  early: Group
  /** What its file has brought. */
  value?: unknown
}
const places = new WeakMap<object, Map<string, Place>>()
const loads = new WeakMap<object, Load>()

/** What stands for a member of a group until its file brings it with `put`. Without a `load`, it is an empty text. */
export function standIn(group: object, name: string, load?: Load): object {
  const named = places.get(group) ?? new Map<string, Place>()
  places.set(group, named)
  const place = named.get(name) ?? createPlace(name, load)
  named.set(name, place)
  return place.stand
}

function createPlace(name: string, load?: Load): Place {
  const call = (self: unknown, given: unknown[]): unknown => {
    if (typeof place.value === 'function') return Reflect.apply(place.value, self, given)
    if (load) throw new TypeError(`Its file has brought no function "${name}"`)
    return ''
  }
  const stand = new Proxy((): void => {}, {
    apply(_, self, given) {
      if (!load || place.value !== undefined) return call(self, given)
      const then = (): unknown => {
        const answer = call(self, given)
        if (answer !== undefined && !(answer instanceof Promise))
          vimo.log(
            'D',
            `"${name}" was called before its file was there: whoever needs its answer at once imports the file`,
          )
        return answer
      }
      return isToldByCaller() ? fetchPart(load).then(then) : openPart(load, then)
    },
    get(target, key) {
      if (place.value !== undefined) return Reflect.get(Object(place.value), key)
      // With a `then`, it would pass for a promise.
      if (typeof key === 'symbol' || key === 'then') return undefined
      if (Object.hasOwn(place.early, key)) return place.early[key]
      return key === 'apply' || key === 'call' ? target[key] : standIn(place.early, key, load)
    },
    set: (_, key, value) => Reflect.set(Object(place.value ?? place.early), key, value),
  })
  const place: Place = { stand, early: {} }
  if (load) loads.set(stand, load)
  return place
}

/** Puts what a file brings into its group. What others have already put there stays, and can call what it replaces. */
export function put(group: Group, name: string, value: unknown): void {
  const place = places.get(group)?.get(name)
  const present = !Object.hasOwn(group, name) || group[name] === place?.stand ? undefined : group[name]
  if (present === undefined) group[name] = value
  else if (isGroup(present) && isGroup(value)) for (const key of Object.keys(value)) put(present, key, value[key])
  if (place && place.value === undefined) arrive(place, value)
}

/** A group, a function with members of its own, such as a page's `redraw`, or a member of yet another file. */
const hasMembers = (value: unknown): value is Group => isGroup(value) || typeof value === 'function'

function arrive(place: Place, value: unknown): void {
  place.value = value
  if (!hasMembers(value)) return
  const named = places.get(place.early) ?? new Map<string, Place>()
  for (const [name, member] of named) if (value[name] !== undefined) arrive(member, value[name])
  // What a file brings may name further members that come with another one.
  places.set(value, new Map([...named, ...(places.get(value) ?? [])]))
  for (const [name, replacement] of Object.entries(place.early)) {
    const own = value[name]
    if (own !== undefined && replacement === named.get(name)?.stand) continue
    value[name] = replacement
    if (isGroup(replacement) && isGroup(own)) for (const key of Object.keys(own)) put(replacement, key, own[key])
  }
}

type Action = (...given: never[]) => unknown
/** Nothing, or a promise: the same whether the file is there or not. */
// biome-ignore lint/suspicious/noConfusingVoidType: it is what such a member may be declared to give.
type CanWait<Answer> = [Exclude<Answer, undefined | void | Promise<unknown>>] extends [never] ? true : false

/** The members of a group that answer at once, and those of the groups within it. What may be missing is a value. */
type AtOnce<Members, Depth extends 1[] = []> = {
  [Name in keyof Members & string]: Members[Name] extends Action
    ? CanWait<ReturnType<Members[Name]>> extends true
      ? never
      : Name
    : Members[Name] extends readonly unknown[] | JQuery
      ? never
      : Members[Name] extends object
        ? Depth['length'] extends 3
          ? never
          : AtOnce<Members[Name], [...Depth, 1]>
        : never
}[keyof Members & string]

declare const whole: unique symbol
/**
 * Members that come with a file of their own, as everybody sees them. Before it is there they answer with a promise, which
 * would count as true: what they answer at once can only be read by way of `atHand`.
 */
export type Late<Member> = Member extends Action
  ? CanWait<ReturnType<Member>> extends true
    ? Member
    : ((...given: Parameters<Member>) => void) & { [whole]?: Member }
  : Member extends readonly unknown[] | JQuery
    ? Member
    : Member extends object
      ? { [Name in keyof Member]: Late<Member[Name]> } & { [whole]?: Member }
      : Member

/** What answers at once can't load late: declare it as `Late<typeof …>`, or keep it in the module's own file. */
type LoadOf<Members> = [AtOnce<Members>] extends [never] ? Load : { answersAtOnce: AtOnce<Members> }
type Files<Whole> = { [Name in keyof Whole]: LoadOf<Pick<Whole, Name>> }

/** Names by which scripts and the browser test what a group is: no late member stands for them. */
const never = new Set<string | symbol>(['then', 'toJSON', 'routeEvent', 'routeMsg'])

/** Names the members that a group lacks at the moment when somebody asks for them. */
function awaitRest(own: object, load: Load): void {
  const get = (base: object, name: string | symbol): unknown =>
    isLoaded(load) || name in base || typeof name === 'symbol' || never.has(name)
      ? Reflect.get(base, name)
      : standIn(own, name, load)
  Object.setPrototypeOf(own, new Proxy({}, { get }))
}

/**
 * A module whose rarer members come with files of their own:
 * `vimo.modules.cart = later(cart, { main: () => import('./modules/main/main') })`. Until such a file has loaded, a
 * call fetches it, and gives a promise of the answer. With `rest`, all that is not named comes with that file.
 */
export function later<Own extends object, Whole extends Own>(
  own: Own,
  files: Files<Omit<NoInfer<Whole>, keyof Own>> & Partial<Files<NoInfer<Whole>>>,
): Whole
export function later<Own extends object, Whole extends Own, Named extends object>(
  own: Own,
  files: Named & Partial<Files<NoInfer<Whole>>>,
  rest: LoadOf<Omit<NoInfer<Whole>, keyof Own | keyof Named>>,
): Whole
export function later(own: object, files: object, rest?: Load): object {
  for (const [name, load] of Object.entries(files)) Object.assign(own, { [name]: standIn(own, name, load as Load) })
  if (rest) awaitRest(own, rest)
  return own
}

/** Some members of a group, and of the groups within it. */
type PartOf<Owner> = {
  [Name in keyof Owner]?:
    | Owner[Name]
    | (Owner[Name] extends (...given: never[]) => unknown ? never : PartOf<Owner[Name]>)
}

/** The other end of `later`: `join(vimo.modules.cart, { main })`. Who imports what it returns has the members at hand. */
export function join<Owner extends object, Member>(
  owner: Owner & { [whole]?: Member },
  members: PartOf<Owner>,
): Member & Owner {
  for (const [name, member] of Object.entries(members)) put(owner as Group, name, member)
  return owner as Member & Owner
}

/** A late member whose answers can be read, for who imports its file or comes with it. */
export function atHand<Member>(member: { [whole]?: Member }): Member {
  if (isLate(member))
    vimo.log('E', 'What a late file answers is read before it is there: who reads it imports the file')
  return member as Member
}

/** The file that brings the member hasn't been there yet. */
export const isLate = (member: unknown): boolean => typeof member === 'function' && loads.has(member)

/**
 * Fetches the files of members that are soon needed, beside the records that they wait for, or before something in
 * them has to answer at once.
 */
export async function fetchLate(...members: unknown[]): Promise<void> {
  const files = members.map((member) => (typeof member === 'function' ? loads.get(member) : undefined))
  await Promise.all([...new Set(files)].map((load) => load && fetchPart(load)))
}
