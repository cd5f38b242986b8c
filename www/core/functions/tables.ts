import { $, type Target } from '../dom'
import { join } from '../late'
import { vimo } from '../vimo'

const tables = {
  /** Splits the tables, or every table of the page, into pages. */
  _init(elements?: Target): void {
    $((elements ?? 'table') as JQuery).vimoTables({})
  },
}

join(vimo.functions, { tables })

declare module '../vimo' {
  interface Functions {
    tables: typeof tables
  }
}
