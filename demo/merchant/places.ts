/** Postal areas around the branches, as the first three signs of the postal code, with their middles. */
export const areas: Record<string, [lat: number, lng: number]> = {
  H1V: [45.554, -73.545],
  H1W: [45.543, -73.546],
  H1X: [45.556, -73.572],
  H1Y: [45.548, -73.58],
  H2A: [45.561, -73.599],
  H2G: [45.54, -73.593],
  H2H: [45.536, -73.576],
  H2J: [45.53, -73.584],
  H2K: [45.531, -73.557],
  H2L: [45.519, -73.562],
  H2R: [45.543, -73.622],
  H2S: [45.536, -73.607],
  H2T: [45.524, -73.594],
  H2V: [45.519, -73.606],
  H2W: [45.517, -73.58],
  H2X: [45.512, -73.57],
  H2Y: [45.505, -73.555],
  H2Z: [45.506, -73.562],
  H3A: [45.503, -73.577],
  H3B: [45.5, -73.568],
  H3C: [45.492, -73.557],
  H3G: [45.497, -73.58],
  H3H: [45.493, -73.588],
  H3J: [45.482, -73.582],
  H4C: [45.474, -73.588],
  G1J: [46.833, -71.224],
  G1K: [46.815, -71.222],
  G1L: [46.828, -71.243],
  G1M: [46.823, -71.264],
  G1N: [46.807, -71.257],
  G1P: [46.817, -71.294],
  G1R: [46.809, -71.214],
  G1S: [46.797, -71.241],
  G1V: [46.782, -71.285],
  M4Y: [43.665, -79.383],
  M5A: [43.654, -79.36],
  M5G: [43.658, -79.387],
  M5H: [43.65, -79.385],
  M5R: [43.673, -79.405],
  M5S: [43.663, -79.4],
  M5T: [43.653, -79.4],
  M5V: [43.643, -79.397],
  M6G: [43.669, -79.422],
  M6H: [43.669, -79.442],
  M6J: [43.648, -79.42],
  M6K: [43.637, -79.428],
  M6P: [43.661, -79.464],
  M6R: [43.649, -79.456],
  V5T: [49.262, -123.093],
  V5V: [49.247, -123.09],
  V5Z: [49.246, -123.121],
  V6B: [49.277, -123.117],
  V6E: [49.286, -123.13],
  V6G: [49.288, -123.142],
  V6H: [49.262, -123.135],
  V6J: [49.264, -123.15],
  V6K: [49.265, -123.165],
  V6L: [49.25, -123.165],
  V6M: [49.234, -123.155],
  V6R: [49.264, -123.2],
  V6S: [49.251, -123.19],
  K1M: [45.445, -75.68],
  K1N: [45.429, -75.685],
  K1P: [45.421, -75.699],
  K1R: [45.41, -75.708],
  K1S: [45.398, -75.688],
  K1Y: [45.4, -75.73],
  K2P: [45.415, -75.69],
  T2E: [51.07, -114.05],
  T2G: [51.035, -114.04],
  T2P: [51.047, -114.073],
  T2R: [51.042, -114.08],
  T2S: [51.025, -114.07],
}
/**
 * The keys are in lower case and without accents, because placeOf reduces a city's name to that
 * form before it looks here.
 */
const cities: Record<string, [lat: number, lng: number]> = {
  montreal: [45.519, -73.58],
  quebec: [46.812, -71.22],
  toronto: [43.653, -79.39],
  vancouver: [49.265, -123.13],
  ottawa: [45.422, -75.695],
  calgary: [51.045, -114.06],
}

/**
 * Both are in degrees; distance turns them into radians itself.
 */
export interface Point {
  lat: number
  lng: number
}

/** Places an address by its postal code, else by its city, as far as the merchant's towns go. */
export function placeOf({ zipcode = '', city = '', lat, lng }: Record<string, string | undefined>): Point | undefined {
  // Coordinates that come with the address win over the tables. Missing, empty and unreadable
  // values all count as absent, and so does 0; one of the two alone is not enough.
  if (Number(lat) && Number(lng)) return { lat: Number(lat), lng: Number(lng) }
  // NFD splits an accented letter into the letter and its mark, and the marks are then dropped: '
  // Québec ' becomes 'quebec'.
  const plain = city.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().trim()
  // The first three signs are enough, in either case: 'h2x' finds H2X. An empty or unknown postal
  // code falls through to the city.
  const place = areas[zipcode.trim().slice(0, 3).toUpperCase()] ?? cities[plain]
  // Undefined when neither is known, so callers have to expect an address without a place.
  return place && { lat: place[0], lng: place[1] }
}

/** Kilometres as the crow flies. */
export function distance(from: Point, to: Point): number {
  const radians = Math.PI / 180
  const [a, b] = [from.lat * radians, to.lat * radians]
  // The cosine of the angle between the two points, seen from the centre of the globe.
  const across = Math.sin(a) * Math.sin(b) + Math.cos(a) * Math.cos(b) * Math.cos((to.lng - from.lng) * radians)
  // Rounding can lift the cosine of two equal points slightly above 1, where acos would give NaN.
  // 6371 is the Earth's mean radius in kilometres, so one degree of latitude comes to about 111
  // km.
  return 6371 * Math.acos(Math.min(1, across))
}
