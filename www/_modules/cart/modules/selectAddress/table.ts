import { setContext } from '../../../../core/context'
import { forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import type { ScanResult } from '../../../../core/mobile/barcodes'
import { vimo } from '../../../../core/vimo'
import type { TableCheck } from '../../../inhouse/inhouse'

const texts = 'cart.selectAddress.inhouse.errors'
/** The notice that says what was wrong with the last code. */
let told: HTMLElement | undefined
function tell(error: string, reason = ''): void {
  told?.remove()
  told = vimo.toastr('error', `${textOf(`${texts}.${error}`)} ${reason}`)
}

/** Reads the code of the table at which the customer sits. */
export function scanTable(): void {
  // The order carries the device's position.
  vimo.modules.cart.getPosition(() =>
    vimo.mobile.barcodes.scan({
      type: 'QR',
      onResult: forVisitor(checkCode),
      onError(error) {
        vimo.log('E', ['The scanner failed', error])
        tell('scan')
      },
    }),
  )
}

function checkCode({ result, text }: ScanResult): void {
  if (result !== 'success') return tell('scan')
  const page = '#Pane-Content'
  const { hash } = location
  vimo.blockUI({ target: page })
  vimo.modules.inhouse.validateQR(
    { expected: 'login', text },
    forVisitor((table) => {
      vimo.unblockUI(page)
      // Whoever has gone on, or orders in another way by now, keeps what he has chosen.
      if (location.hash === hash && vimo.datas.cart.mode === 'Inhouse') takeTable(table)
    }),
  )
}

/** The customer has come here to say where he sits. */
const isChoosing = (): boolean => location.hash.startsWith('#!/cart/selectAddress')

const isTable = (table: TableCheck): table is Extract<TableCheck, { result: 'success' }> => table.result === 'success'

function takeTable(table: TableCheck): void {
  if (!isTable(table))
    return tell('check', textOf(`${texts}.${table.code === 'network_error' ? 'network' : 'otherCode'}`))
  told?.remove()
  const { branch, id, location: place, version } = table
  const { branchs, cart, products } = vimo.modules
  branchs.settleMenu(branch, () => {
    const isElsewhere = branch !== vimo.datas.cart.branch
    if (isElsewhere) branchs.takeMenu(branch)
    cart.duetime.set(String($('select[name="search.duetime"]').val() || 'asap'))
    setContext({ branch })
    const scannedAt = vimo.Date.get().getTime()
    Object.assign(vimo.datas.cart, { inhouse_config: { id, location: place, version }, scannedAt })
    cart.save()
    cart.update()
    // What the menu holds already has the prices of the other branch.
    if (isElsewhere) products.getAllPricesOverride(undefined, () => cart.reprice())
    // Whoever has scanned it on the way to the checkout goes on there, and who has only changed his seat stays where he is.
    if (isChoosing()) location.hash = cart.isEmpty() ? '#!/home' : '#!/complements'
    else if (isElsewhere) location.hash = '#!/home'
  })
}
