import { defineConfig, type ViteUserConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** The browser tests take longest: the others fill up what they leave of the processors. */
class BrowserFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const isLong = ({ project }: TestSpecification): boolean => project.name === 'browser'
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

const config: ViteUserConfig = defineConfig({
  test: {
    maxWorkers: '100%',
    sequence: { sequencer: BrowserFirst },
    projects: [
      {
        // What needs no page: several files share a process, which takes a fifth of the time.
        test: {
          name: 'rules',
          include: ['www/**/fcts.test.ts', 'www/**/rules/*.test.ts', 'demo/**/*.test.ts'],
          pool: 'forks',
          environment: 'node',
          isolate: false,
          setupFiles: 'tests/patience.ts',
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'unit',
          include: ['www/**/*.test.ts'],
          exclude: ['www/**/fcts.test.ts', 'www/**/rules/*.test.ts'],
          // Only in a process of its own a test can say in which time zone the device is.
          pool: 'forks',
          environment: './tests/dom.ts',
          globalSetup: 'tests/bundleDom.ts',
          setupFiles: 'tests/patience.ts',
          // Many take longer where others use the processors too.
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'browser',
          globalSetup: 'tests/build.ts',
          include: ['tests/**/*.test.ts'],
          environment: 'node',
          testTimeout: 120_000,
          hookTimeout: 60_000,
          // The files of a worker share its browser.
          isolate: false,
          setupFiles: 'tests/closing.ts',
          // As long as the page has for a click: a second is soon over where several browsers share the processor.
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
})

export default config
