/**
 * Shows places, or hides them. Those that stand so already are left alone: the library would have the browser work the
 * page out for each, to learn how it stands.
 */
export function toggle(places: JQuery, isShown: boolean): JQuery {
  places.filter((_, { style }) => (style.display === 'none') === isShown).toggle(isShown)
  return places
}
