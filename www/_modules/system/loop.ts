import { vimo } from '../../core/vimo'

/** Says that pages kept sending the customer to each other, and loads the site anew. */
export function tellOfLoop(paths: string[]): void {
  const counts: Record<string, number> = {}
  for (const path of paths) counts[path] = (counts[path] ?? 0) + 1
  console.warn('WE MAY HAVE A LOOP!!!', JSON.stringify(counts))
  const text = (key: string): string => `<span vimo-lang="system.redirectLoop.${key}"></span>`
  vimo.toastr('error', text('collecting.title'), text('collecting.message'))
  setTimeout(() => {
    vimo.toastr('error', text('reported.title'), text('reported.message'))
    setTimeout(() => location.reload(), 5000)
  }, 10_000)
}
