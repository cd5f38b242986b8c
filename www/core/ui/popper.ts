/**
 * Places tooltips, popovers and menus beside their element. The UI kit is written for a much larger library with this
 * interface; the build puts this file in its place.
 */

type Side = 'top' | 'bottom' | 'left' | 'right'
interface Reference {
  getBoundingClientRect(): DOMRect
}
interface Modifier {
  name: string
  enabled?: boolean
  options?: { offset?: unknown; element?: string }
}
export interface Options {
  placement?: string
  strategy?: 'absolute' | 'fixed'
  modifiers?: Modifier[]
}
export interface Instance {
  update(): void
  setOptions(options: Options | ((options: Options) => Options)): void
  destroy(): void
}

const opposite: Record<Side, Side> = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' }
/** Room that stays between a popper and the edge of the window. */
const margin = 8

const between = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most))

export function createPopper(reference: Reference, popper: HTMLElement, given: Options = {}): Instance {
  let options = given
  let x = 0
  let y = 0
  const modifier = (name: string): Modifier | undefined => options.modifiers?.find((one) => one.name === name)

  function place(): void {
    if (modifier('applyStyles')?.enabled === false || !popper.isConnected) return
    const [wanted = 'bottom', align] = (options.placement ?? 'bottom').split('-') as [Side, string?]
    const { style } = popper
    Object.assign(style, { position: options.strategy ?? 'absolute', inset: '0 auto auto 0', margin: '0' })
    const target = reference.getBoundingClientRect()
    const own = popper.getBoundingClientRect()
    const { clientWidth, clientHeight } = document.documentElement
    const offset = modifier('offset')?.options?.offset
    const [along = 0, away = 0] = (typeof offset === 'function' ? offset({ placement: wanted }) : offset) ?? []

    const room: Record<Side, number> = {
      top: target.top - own.height,
      bottom: clientHeight - target.bottom - own.height,
      left: target.left - own.width,
      right: clientWidth - target.right - own.width,
    }
    const side = room[wanted] < away + margin && room[opposite[wanted]] > room[wanted] ? opposite[wanted] : wanted
    const upright = side === 'top' || side === 'bottom'
    const aligned = (start: number, size: number, length: number): number =>
      along + (align === 'start' ? start : align === 'end' ? start + size - length : start + (size - length) / 2)
    let left = side === 'left' ? target.left - own.width - away : target.right + away
    let top = side === 'top' ? target.top - own.height - away : target.bottom + away
    if (upright) left = aligned(target.left, target.width, own.width)
    else top = aligned(target.top, target.height, own.height)
    left = between(left, margin, Math.max(margin, clientWidth - own.width - margin))
    if (!upright) top = between(top, margin, Math.max(margin, clientHeight - own.height - margin))

    x += left - own.left
    y += top - own.top
    style.transform = `translate(${Math.round(x)}px, ${Math.round(y)}px)`
    popper.setAttribute('data-popper-placement', align ? `${side}-${align}` : side)
    const arrow = popper.querySelector<HTMLElement>(modifier('arrow')?.options?.element ?? '.arrow')
    if (!arrow) return
    const middle = upright
      ? between(target.left + target.width / 2 - left, 12, own.width - 12) - arrow.offsetWidth / 2
      : between(target.top + target.height / 2 - top, 12, own.height - 12) - arrow.offsetHeight / 2
    Object.assign(arrow.style, {
      position: 'absolute',
      left: upright ? '0' : '',
      top: upright ? '' : '0',
      transform: `translate${upright ? 'X' : 'Y'}(${Math.round(middle)}px)`,
    })
  }

  popper.style.transform = ''
  // The kit shows the element right after this call.
  queueMicrotask(place)
  addEventListener('resize', place)
  addEventListener('scroll', place, { capture: true, passive: true })
  return {
    update: place,
    setOptions(next) {
      options = typeof next === 'function' ? next(options) : { ...options, ...next }
      place()
    },
    destroy() {
      removeEventListener('resize', place)
      removeEventListener('scroll', place, { capture: true })
    },
  }
}
