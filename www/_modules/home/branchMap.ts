import { $ } from '../../core/dom'
import type { Point } from '../../core/functions/geolocation'
import { join } from '../../core/late'
import { drawRoadMap, type Marker, mapsService } from '../../core/maps'
import type { BranchRecord } from '../../core/records'
import { vimo } from '../../core/vimo'

/** What the map needs of a branch. */
export type BranchPlace = Pick<BranchRecord, 'id' | 'name' | 'stealth' | 'address'>

/** Milliseconds between two markers. */
const beat = 50
/** A marker ends its last bounce before it rests for good. */
const lastBounce = 650

/** The markers that fall onto the map now: another drawing takes their place. */
let falling: ReturnType<typeof setTimeout>[] = []

/** Draws the branches on the map of the result list. Without the maps service the list has the whole width. */
async function drawMap(branchs: BranchPlace[], origin?: Point): Promise<void> {
  const service = await mapsService()
  const element = $('#branchSearchResultMap')
  const column = element.closest('.branchSearchResultMapColumn').toggleClass('hidden', !service)
  if (!service || !element.length) return
  const places = branchs.flatMap((branch, index) => {
    const { stealth, address } = branch
    if (stealth || !address || typeof address !== 'object') return []
    const at = { lat: Number(address.lat), lng: Number(address.lng) }
    if (!at.lat || !at.lng) return []
    address.coords = at
    return { branch, at, index }
  })
  column.find('.branchSearchResultMapApproximatePosition').hide()
  column.toggleClass('hidden', !places.length)
  if (!places.length) return
  element.css('height', $('#resultats').outerHeight() ?? '')
  const map = drawRoadMap(service, element[0]!, places[0]!.at)
  if (branchs.length > 1) map.fit([...places.map(({ at }) => at), ...(origin ? [origin] : [])])

  for (const timer of falling) clearTimeout(timer)
  const markers = new Map<string | undefined, Marker>()
  falling = places.map(({ branch, at, index }) =>
    setTimeout(() => {
      itemOf(branch.id).attr('data-marker', markers.size)
      markers.set(branch.id, map.drop(at, branch.name ?? ''))
    }, index * beat),
  )
  bindBounce(markers)
}

const itemOf = (id: string): JQuery => $('.branchSelectionContainer li').filter((_, item) => item.dataset.id === id)

/** The marker of the branch that the customer points at bounces. */
function bindBounce(markers: Map<string | undefined, Marker>): void {
  const rests = new Map<Element, ReturnType<typeof setTimeout>>()
  $('.branchSelectionContainer li')
    .off('.bounce')
    .on('mouseenter.bounce', ({ currentTarget: item }) => {
      clearTimeout(rests.get(item))
      markers.get(item.dataset.id)?.bounce()
    })
    .on('mouseleave.bounce', ({ currentTarget: item }) => {
      const marker = markers.get(item.dataset.id)
      marker?.rest()
      rests.set(
        item,
        setTimeout(() => marker?.rest(), lastBounce),
      )
    })
}

join(vimo.modules.home, { drawMap })

declare module '../../core/vimo' {
  interface HomeModules {
    drawMap: typeof drawMap
  }
}
