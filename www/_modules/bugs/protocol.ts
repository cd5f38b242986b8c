import type { BranchRecord } from '../../core/records'

/** What a customer tells of a fault, with what helps to find it. */
export interface BugReport {
  language: string
  category: string
  /** The branch of his order; null without one. */
  branch: Partial<BranchRecord> | null
  email: string
  name: string
  message: string
  adBlockEnabled: boolean
  /** The page on which he writes. */
  hash: string
  /** The report of the client's own state that has gone before. */
  eventID?: string
}

declare module '../../core/protocol' {
  interface FromServer {
    'bugs/report': { result: string }
  }
  interface Requests {
    'bugs/report': { datas: { form: BugReport } }
  }
}
