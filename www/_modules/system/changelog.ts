/*
 * Shows what has changed in one version of the program, as a screen that is joined to the system
 * module. Loading fetches the history once and keeps it in vimo.datas.changelog, reshaped by
 * byCode; the markup then picks a version from there, and view prepares it for the template. The
 * markup only reads what is stored, so without a loaded history it comes out empty.
 */
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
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
    changelog?: Record<string, VersionRecord>
  }
}

/** The changes of one version: the one in the address, else the installed one, else the last. */
const changelog = screen({
  title: ([, asked]: string[]) => `${versionOf(asked)} - ${textOf('system.changelog.title')}`,
  load: loadHistory,
  markup([, asked]) {
    const versions = Object.values(vimo.datas.changelog ?? {})
    const version = versionOf(asked)
    // A version that the history lacks gives way to the last entry, which is the newest because
    // byCode keeps the order of the file.
    const shown = versions.find((one) => one.version === version) ?? versions.at(-1)
    return shown ? `<div class="well">${render('changelog', () => template.changelog(), view(shown))}</div>` : ''
  },
})

function versionOf(asked = ''): string {
  const installed = vimo.version ?? vimo.cfg.version
  return (/^[\d.]+$/.test(asked) ? asked : installed).split('.').slice(0, 3).join('.')
}

const labels: Record<string, string> = { new: 'success', fix: 'primary' }

function view(shown: VersionRecord): object {
  // Groups and items are copied, so the labels never get into the stored history.
  const changes = Object.values(shown.changes).map((group) => ({
    ...group,
    items: Object.values(group.items).map((item) => ({ ...item, label: labels[item.type] ?? 'info' })),
  }))
  return { ...shown, changes }
}

async function loadHistory(): Promise<void> {
  // The history is stored only after it has been read, so a failed fetch is tried again at the
  // next load.
  if (vimo.datas.changelog) return
  const response = await fetch(vimo.cfg.mobile ? './system/changelog/changelog.json' : '/changelog.json')
  const { versions }: HistoryFile = await response.json()
  vimo.datas.changelog = byCode(versions!)
}

function byCode(versions: NonNullable<HistoryFile['versions']>): Record<string, VersionRecord> {
  const history: Record<string, VersionRecord> = {}
  for (const record of versions) {
    // Version 2.10.3 becomes v2_10_3. The leading letter also keeps the key from being a whole
    // number, which objects would sort before all others.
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
