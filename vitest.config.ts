import { defineConfig, type ViteUserConfig } from 'vitest/config'

const config: ViteUserConfig = defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['www/**/*.test.ts', 'demo/**/*.test.ts'],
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
          maxWorkers: '75%',
          // The files of a worker share its browser.
          isolate: false,
          setupFiles: 'tests/closing.ts',
          // Some still name a fault now and then: "retry" in the log marks them.
          retry: 2,
          // As long as the page has for a click: a second is soon over where several browsers share the processor.
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
})

export default config
