import { $, type Target } from '../dom'
import { vimo } from '../vimo'

const tables = {
  /** Splits the tables, or every table of the page, into pages. */
  _init(elements?: Target): void {
    $((elements ?? 'table') as JQuery).vimoTables({})
  },
}

vimo.functions.tables = tables

declare module '../vimo' {
  interface Functions {
    tables: typeof tables
  }
}
