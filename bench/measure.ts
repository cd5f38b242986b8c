import type { Page } from 'playwright-core'
import type { Demo } from '../demo/server'

/** What `npm run bench` offers to a measure: all its own, and gone when the measure is over. */
export interface Bench {
  /** Its merchant can be changed before the page opens. */
  demo: Demo
  /** Opens the client, as it is built, at a path and waits until its first screen stands. */
  open(path?: string): Promise<Page>
}

/** One line of `npm run bench`. Each file in this folder exports a list of them as its default. */
export interface Measure {
  name: string
  /** The most that the result may be. */
  most: number
  /** Without one, the result is a ratio: that holds on every machine. */
  unit?: 'ms'
  run(bench: Bench): number | Promise<number>
}

/**
 * How many times as long a step takes as its yardstick, which should be much the same work without the client. By the
 * medians of many rounds; both take turns, so that neither gets the quieter machine. Uses nothing from around it.
 */
export function ratio(step: () => unknown, yardstick: () => unknown): number {
  const time = (run: () => unknown, turns: number): number => {
    const began = performance.now()
    for (let turn = 0; turn < turns; turn++) run()
    return performance.now() - began
  }
  // A round has to be long against the ticks of the clock.
  const ways = [step, yardstick].map((run) => {
    let turns = 1
    while (time(run, turns) < 2) turns *= 2
    return { run, turns, times: [] as number[] }
  })
  for (let round = 0; round < 100; round++)
    for (const { run, turns, times } of ways) times.push(time(run, turns) / turns)
  const [ours, theirs] = ways.map(({ times }) => times.sort((one, other) => one - other)[times.length >> 1]!)
  return ours! / theirs!
}

/**
 * The same in the page. `prepare` runs there, with the record given, and returns the step and its yardstick; it can't use
 * anything from around it.
 */
export const ratioInPage = <Datas>(
  page: Page,
  prepare: (datas: Datas) => [step: () => unknown, yardstick: () => unknown],
  datas?: Datas,
): Promise<number> => page.evaluate(`(${ratio})(...(${prepare})(${JSON.stringify(datas)}))`)

/** How many times slower than this machine's a cheap phone's processor is. */
const slowness = 4

/** An event of a trace; times are in microseconds. */
interface TraceEvent {
  name: string
  pid: number
  tid: number
  dur?: number
  /** What the thread has spent of the processor's time. On a busy machine some tasks get that of others too. */
  tdur?: number
  args?: { name?: string }
}

/**
 * Milliseconds that the longest task of the page would take on a cheap phone while something happens. What counts is the
 * processor's own time, so that a machine with other work to do gives the same answer.
 */
export async function longestTask(page: Page, act: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser()!
  // Work in slices looks at the clock: it ends them as early as it would there.
  await page.evaluate((slowness) => {
    const now = performance.now.bind(performance)
    const began = now()
    performance.now = () => began + (now() - began) * slowness
  }, slowness)
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline'] })
  await act()
  // What it has set off counts too.
  await page.waitForTimeout(500)
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()))
  await page.evaluate(() => Reflect.deleteProperty(performance, 'now'))
  const threads = traceEvents.filter(({ name, args }) => name === 'thread_name' && args?.name === 'CrRendererMain')
  const isPage = ({ pid, tid }: TraceEvent): boolean =>
    threads.some((thread) => thread.pid === pid && thread.tid === tid)
  const tasks = traceEvents.filter((event) => event.name === 'RunTask' && isPage(event))
  return (Math.max(...tasks.map(({ dur = 0, tdur = 0 }) => Math.min(dur, tdur))) / 1000) * slowness
}
