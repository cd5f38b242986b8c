import { byId } from '../../names'

// The lists inside a menu follow the keyboard too. The library doesn't know them, and takes the keys before everybody else.
addEventListener(
  'keydown',
  (event) => {
    const { key, target } = event
    const list = target instanceof Element && target.closest(`${byId('fullCart')} .dropdown-submenu > .dropdown-menu`)
    if (!list || !['ArrowDown', 'ArrowUp', 'Escape'].includes(key)) return
    event.preventDefault()
    event.stopPropagation()
    const title = list.previousElementSibling as HTMLElement
    const entries = [title, ...list.querySelectorAll<HTMLElement>('.dropdown-item:not(.disabled)')]
    const place = entries.indexOf(target as HTMLElement)
    const next = key === 'Escape' ? title : entries[place + (key === 'ArrowDown' ? 1 : -1)]
    next?.focus()
    if (next === title) list.parentElement!.classList.remove('open')
  },
  true,
)
