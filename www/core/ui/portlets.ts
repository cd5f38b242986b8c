import Sortable, { type SortableEvent } from 'sortablejs'
import { vimo } from '../vimo'

/** Called after a drop with the column, the event and what was dragged from where to where. */
export type PortletDrop = (column: HTMLElement, event: Event, details: SortableEvent) => void

const emptySlot = '.portlet-sortable-empty'

/** Makes the portlets of a column draggable. */
export function sort(column: HTMLElement): void {
  if (Sortable.get(column)) return
  Sortable.create(column, {
    group: 'portlets',
    draggable: '.portlet',
    filter: emptySlot,
    ghostClass: 'portlet-sortable-placeholder',
    forceFallback: true,
    animation: 250,
    onEnd(details) {
      const { item, from, to, oldIndex, newIndex } = details
      if (from === to && oldIndex === newIndex) return
      const before = item.previousElementSibling
      if (before?.matches(emptySlot)) before.before(item)
      const name = to.getAttribute('data-onUpdate')?.replace(/^vimo\./, '')
      const { originalEvent } = details as SortableEvent & { originalEvent: Event }
      const { handlers, _onUpdate } = vimo.ui.portlets
      if (name) handlers[name]?.(to, originalEvent, details)
      _onUpdate.get(to)?.(to, originalEvent, details)
    },
  })
}
