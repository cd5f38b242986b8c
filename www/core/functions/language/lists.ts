import { rows } from './page'

/** A list with more rows than this isn't rendered at once. */
const many = 100

/** The rows of long lists that are outside the window. */
rows.far = () => {
  const lists = [...document.querySelectorAll('ul, tbody')].filter(({ childElementCount }) => childElementCount > many)
  return lists
    .flatMap(({ children }) => [...children])
    .filter((row) => {
      const { bottom, top } = row.getBoundingClientRect()
      return bottom < 0 || top > innerHeight
    })
}
