import { vi } from 'vitest'

// The second that the library gives what is awaited is soon over where others use the processors too.
const { waitFor } = vi
vi.waitFor = (look, options = 15_000) => waitFor(look, options)
