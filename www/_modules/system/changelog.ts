import { join } from '../../core/late'
import { render, template } from '../../core/templates'
import '../../core/templates/changelog'
import { vimo } from '../../core/vimo'

type Texts = Record<string, string>
interface Item {
  type: string
  text: Texts
  itemrow?: string
}
interface ChangeGroup {
  name: Texts
  notes?: Texts
  items: Record<string, Item>
  changerow?: string
}
/** One version of the history, its lists turned into records so that the page's texts can be addressed by path. */
export interface VersionRecord {
  version: string
  previous: string | false
  next: string | false
  current: boolean
  versioncode: string
  changes: Record<string, ChangeGroup>
}
/** The history as the file has it, oldest version first. */
interface HistoryFile {
  versions?: (Omit<VersionRecord, 'versioncode' | 'changes'> & {
    changes: (Omit<ChangeGroup, 'items'> & { items: Item[] })[]
  })[]
}

declare module '../../core/vimo' {
  interface Datas {
    changelog?: Record<string, VersionRecord> | 'loading'
  }
}

let loading: Promise<void> | undefined

/** Shows the changes of one version: the one in the address, else the installed one, else the last. */
async function changelog([, asked = '']: string[]): Promise<void> {
  const { system } = vimo.modules
  const installed = vimo.version ?? vimo.cfg.version
  const version = (/^[\d.]+$/.test(asked) ? asked : installed).split('.').slice(0, 3).join('.')
  system.title.set(`${version} - <span vimo-lang="system.changelog.title"></span>`)
  system.outContent('')
  vimo.scrollTo('#toTopOfTheWorld', 300)
  vimo.spin('#Pane-Content .colwrapper')
  const page = location.hash
  loading ??= loadHistory().finally(() => {
    loading = undefined
  })
  await loading
  if (location.hash !== page) return
  const versions = Object.values(vimo.datas.changelog as Record<string, VersionRecord>)
  const shown = versions.find((one) => one.version === version) ?? versions.at(-1)
  if (!shown) return
  system.outContent(`<div class="well">${render('changelog', () => template.changelog(), view(shown))}</div>`)
}

const labels: Record<string, string> = { new: 'success', fix: 'primary' }

function view(shown: VersionRecord): object {
  const changes = Object.values(shown.changes).map((group) => ({
    ...group,
    items: Object.values(group.items).map((item) => ({ ...item, label: labels[item.type] ?? 'info' })),
  }))
  return { ...shown, changes }
}

async function loadHistory(): Promise<void> {
  if (typeof vimo.datas.changelog === 'object') return
  vimo.datas.changelog = 'loading'
  try {
    const response = await fetch(vimo.cfg.mobile ? './system/changelog/changelog.json' : '/changelog.json')
    const { versions }: HistoryFile = await response.json()
    vimo.datas.changelog = byCode(versions!)
  } catch (error) {
    delete vimo.datas.changelog
    throw error
  }
}

function byCode(versions: NonNullable<HistoryFile['versions']>): Record<string, VersionRecord> {
  const history: Record<string, VersionRecord> = {}
  for (const record of versions) {
    const versioncode = `v${record.version.replaceAll('.', '_')}`
    const changes: VersionRecord['changes'] = {}
    for (const [row, group] of record.changes.entries()) {
      const items = Object.fromEntries(
        group.items.map((item, index) => [`i${index}`, { ...item, itemrow: `i${index}` }]),
      )
      changes[`c${row}`] = { ...group, changerow: `c${row}`, items }
    }
    history[versioncode] = { ...record, versioncode, changes }
  }
  return history
}

join(vimo.modules.system, { changelog })
