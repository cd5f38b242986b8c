// Stands in for the maps service: knows the merchant's streets and draws them. `town` stands in front: {streets, areas}.
;(() => {
  // Reduces text to lower-case words with single spaces, so that typed text and street names
  // compare alike. The accents that NFD splits off must go before other signs become spaces:
  // "Côté" gives "cote", but would otherwise fall apart into "co te".
  const plain = (text) =>
    text
      .normalize('NFD')
      .replace(/\p{M}/gu, '')
      .toLowerCase()
      .replace(/[^a-z\d]+/g, ' ')
      .trim()

  // Each key of `town.streets` reads "city, state", and each end of a street is [house number,
  // latitude, longitude].
  const streets = Object.entries(town.streets).flatMap(([place, list]) => {
    const [city, state] = place.split(', ')
    return list.map(([name, from, to]) => ({ name, city, state, from, to }))
  })

  /** The nearest postal area, with an ending that every house keeps. */
  function postalCode({ lat, lng }, number) {
    // The factor shortens distances east and west, because away from the equator a degree of
    // longitude is shorter than one of latitude.
    const away = ([, [y, x]]) => Math.hypot(y - lat, (x - lng) * 0.7)
    const [area] = Object.entries(town.areas).reduce((best, one) => (away(one) < away(best) ? one : best))
    // House 4321 gets the ending "1C3": its last digit, the letter at the index of its tens digit,
    // 2, and its hundreds digit.
    return `${area} ${number % 10}${'ABCEGHJKLM'[Math.floor(number / 10) % 10]}${Math.floor(number / 100) % 10}`
  }

  /** A street, or a house in it. Like the real service it tells a postal code for houses only. */
  function placeOf({ name, city, state, from, to }, number) {
    const [first, last] = [from[0], to[0]]
    // The share of the street that lies before the house: on a street from 100 to 300, house 150
    // gives 0.25. Numbers beyond the ends are held at the ends, and without a number the middle is
    // taken. This needs `from` to have the lower number.
    const part = number ? (Math.min(Math.max(number, first), last) - first) / (last - first) : 0.5
    const at = { lat: from[1] + part * (to[1] - from[1]), lng: from[2] + part * (to[2] - from[2]) }
    const component = (type, short_name, long_name = short_name) => ({
      types: [type, 'political'],
      short_name,
      long_name,
    })
    return {
      text: `${number ? `${number} ` : ''}${name}, ${city}, ${state}, Canada`,
      address_components: [
        ...(number ? [component('street_number', String(number))] : []),
        component('route', name),
        component('locality', city),
        component('administrative_area_level_1', state),
        component('country', 'CA', 'Canada'),
        ...(number ? [component('postal_code', postalCode(at, number))] : []),
      ],
      geometry: { location: { lat: () => at.lat, lng: () => at.lng } },
    }
  }

  function search(text, bounds) {
    // Splits "4350 saint d" into "4350" and "saint d". Without a leading number the first part is
    // empty, which becomes 0 below and makes `placeOf` describe the whole street.
    const [, number, rest] = /^(\d*) ?(.*)$/.exec(plain(text))
    if (rest.length < 2) return []
    const words = rest.split(' ')
    // Only the first point of the bounds counts, and it merely sorts the results. Without it all
    // distances are 0, and the stable sort keeps the order of `town`.
    const near = bounds?.points[0]
    const away = ({ from }) => (near ? Math.hypot(from[1] - near.lat, from[2] - near.lng) : 0)
    // The space before each word lets it match only where a word begins: "den" finds
    // "Saint-Denis", "enis" does not. Filtering makes a new array, so the sort leaves `streets` as
    // it was.
    return streets
      .filter(({ name, city }) => words.every((word) => ` ${plain(`${name} ${city}`)}`.includes(` ${word}`)))
      .sort((one, other) => away(one) - away(other))
      .slice(0, 5)
      .map((street) => placeOf(street, Number(number)))
  }

  const look = document.createElement('style')
  look.textContent = `
    .pac-container { position: absolute; z-index: 1100; overflow: hidden; border-radius: 0 0 12px 12px; font: inherit;
      background: #fff; box-shadow: 0 8px 24px rgb(0 0 0 / 20%) }
    .pac-item { padding: 12px 14px; border-top: 1px solid #eee; cursor: pointer }
    .pac-item:hover, .pac-item-selected { background: #f3efe9 }
    .standInMap { position: relative; width: 100%; height: 100%; overflow: hidden; background: #eef0e8 }
    .standInMap text { font: 11px sans-serif; fill: #6b655c }
    .standInMap i { position: absolute; width: 26px; height: 26px; margin: -32px 0 0 -13px; border: 2px solid #fff;
      border-radius: 50% 50% 50% 0; background: #d3321d; box-shadow: 0 1px 4px rgb(0 0 0 / 40%); rotate: -45deg }`
  document.head.append(look)

  class Autocomplete {
    constructor(field) {
      const list = document.createElement('div')
      list.className = 'pac-container'
      list.hidden = true
      document.body.append(list)
      let found = []
      // The listener gets no arguments and reads the choice through `getPlace`, so the place is
      // stored before it is called.
      const choose = (place) => {
        this.place = place
        if (place.text) field.value = place.text
        list.hidden = true
        this.heard?.()
      }
      const draw = () => {
        found = search(field.value, this.bounds)
        const { left, bottom, width } = field.getBoundingClientRect()
        // The rectangle is measured from the visible part of the page, so the scrolled distance is
        // added for the absolutely positioned list.
        Object.assign(list.style, { left: `${left + scrollX}px`, top: `${bottom + scrollY}px`, width: `${width}px` })
        list.replaceChildren(
          ...found.map((place) => {
            const item = document.createElement('div')
            item.className = 'pac-item'
            item.textContent = place.text
            // Mousedown comes before the field's blur, which hides the list; a click would come
            // too late.
            item.addEventListener('mousedown', () => choose(place))
            return item
          }),
        )
        list.hidden = !found.length
      }
      field.addEventListener('input', draw)
      field.addEventListener('blur', () => (list.hidden = true))
      field.addEventListener('keydown', ({ key }) => {
        const items = [...list.children]
        const selected = items.findIndex((item) => item.classList.contains('pac-item-selected'))
        const step = { ArrowDown: 1, ArrowUp: -1 }[key]
        if (step) {
          items[selected]?.classList.remove('pac-item-selected')
          // Adding the length wraps the selection round: from index 4 of five, down gives 10 % 5 =
          // 0. On an empty list the index is NaN and nothing happens.
          items[(selected + step + items.length) % items.length]?.classList.add('pac-item-selected')
        } else if (key === 'Enter') choose(found[selected] ?? { name: field.value })
      })
    }
    /**
     * There is room for one listener, whatever the event: a later one replaces it.
     */
    addListener(_event, heard) {
      this.heard = heard
    }
    getPlace() {
      return this.place
    }
    setBounds(bounds) {
      this.bounds = bounds
    }
  }

  // Keeps the points themselves instead of a box, as `search` reads the first and `fitBounds`
  // needs them all.
  class LatLngBounds {
    points = []
    extend(point) {
      this.points.push(point)
      return this
    }
  }

  class RoadMap {
    markers = []
    constructor(element, { center, zoom }) {
      this.box = document.createElement('div')
      this.box.className = 'standInMap'
      element.replaceChildren(this.box)
      Object.assign(this, { center, zoom })
      // The observer also reports the first size that the box gets, so the constructor need not
      // draw.
      new ResizeObserver(() => this.draw()).observe(this.box)
    }
    fitBounds({ points }) {
      const [lats, lngs] = [points.map(({ lat }) => lat), points.map(({ lng }) => lng)]
      const middle = (values) => (Math.min(...values) + Math.max(...values)) / 2
      this.center = { lat: middle(lats), lng: middle(lngs) }
      this.zoom = 15
      // `pixel` uses the centre and zoom, so both are set before this runs. The zoom falls in half
      // steps, down to 2 at the lowest, until every point keeps 20 pixels from the sides and 40
      // from top and bottom.
      const fits = () =>
        points
          .map((point) => this.pixel(point))
          .every(
            ([x, y]) => Math.abs(x) < this.box.offsetWidth / 2 - 20 && Math.abs(y) < this.box.offsetHeight / 2 - 40,
          )
      while (this.zoom > 2 && !fits()) this.zoom -= 0.5
      this.draw()
    }
    /** Distance from the middle of the map. */
    pixel({ lat, lng }) {
      // Pixels per degree, for a world 256 pixels wide at zoom 0 and doubling with each step. At
      // zoom 15 that is about 23,302, so 0.01 degrees of longitude take 233 pixels.
      const scale = (256 * 2 ** this.zoom) / 360
      return [(lng - this.center.lng) * scale, ((this.center.lat - lat) * scale) / Math.cos((lat * Math.PI) / 180)]
    }
    draw() {
      const [width, height] = [this.box.offsetWidth, this.box.offsetHeight]
      // Moves the origin from the middle to the top left corner: in a box of 800 by 600 the centre
      // lands on 400, 300.
      const on = (point) => this.pixel(point).map((way, side) => way + [width, height][side] / 2)
      const lines = streets.map(({ name, from, to }, index) => {
        const [[x, y], [x2, y2]] = [from, to].map(([, lat, lng]) => on({ lat, lng }))
        // Text follows the direction of its path, so each path runs from left to right to keep the
        // name upright.
        const path = x < x2 ? `M${x} ${y}L${x2} ${y2}` : `M${x2} ${y2}L${x} ${y}`
        return `<path id="way${index}" d="${path}" stroke="#fff" stroke-width="9"/>
          ${this.zoom > 12 ? `<text dy="4"><textPath href="#way${index}" startOffset="12%">${name}</textPath></text>` : ''}`
      })
      this.box.querySelector('svg')?.remove()
      this.box.insertAdjacentHTML('afterbegin', `<svg width="${width}" height="${height}">${lines.join('')}</svg>`)
      for (const { pin, position } of this.markers) {
        const [left, top] = on(position)
        Object.assign(pin.style, { left: `${left}px`, top: `${top}px` })
      }
    }
  }

  class Marker {
    constructor({ map, position, title, animation }) {
      const pin = Object.assign(document.createElement('i'), { title })
      map.box.append(pin)
      // The marker must be in the list before `draw`, which gives the pin its position.
      map.markers.push({ pin, position })
      map.draw()
      this.pin = pin
      this.setAnimation(animation)
    }
    setAnimation(animation) {
      // A bounce repeats without end, so the former animation is cancelled first. Calling this
      // without an animation just stops the pin.
      this.moving?.cancel()
      this.pin.dataset.animation = animation ?? ''
      if (animation === Animation.DROP)
        this.moving = this.pin.animate([{ translate: '0 -300px' }, { translate: 0 }], {
          duration: 400,
          easing: 'ease-in',
        })
      if (animation === Animation.BOUNCE)
        this.moving = this.pin.animate([{ translate: 0 }, { translate: '0 -18px' }], {
          duration: 350,
          easing: 'ease-out',
          direction: 'alternate',
          iterations: Number.POSITIVE_INFINITY,
        })
    }
  }
  const Animation = { BOUNCE: 1, DROP: 2 }

  class DistanceMatrixService {
    getDistanceMatrix({ origins: [from], destinations }, answer) {
      const elements = destinations.map((to) => {
        // An address given as text is not looked up. It still gets an element, so that the answers
        // stay in the order of the destinations.
        if (typeof to === 'string') return { status: 'NOT_FOUND' }
        // A destination 0.02 degrees further north gives 2890 metres: "2.9 km", 361 as the
        // duration's value and, rounded up, "7 mins".
        const metres =
          Math.hypot(to.lat - from.lat, (to.lng - from.lng) * Math.cos((from.lat * Math.PI) / 180)) * 144_500
        return {
          status: 'OK',
          distance: { value: Math.round(metres), text: `${(metres / 1000).toFixed(1)} km` },
          duration: { value: Math.round(metres / 8), text: `${Math.ceil(metres / 480)} mins` },
        }
      })
      setTimeout(answer, 100, { rows: [{ elements }] }, 'OK')
    }
  }

  window.google = {
    maps: { Animation, DistanceMatrixService, LatLngBounds, Map: RoadMap, Marker, places: { Autocomplete } },
  }
})()
