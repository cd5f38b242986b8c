/*
 * Lets the customer change the mode and due time of his order in a dialog. The markup is
 * registered among the branch templates and filled from the cart when the dialog is rendered; the
 * handlers then work on its two selects. Nothing here writes to the cart before the take button is
 * clicked, so a dialog that is just closed leaves mode and time alone. The other two buttons hide
 * the dialog and hand over to the choice of a branch or the scan of a table.
 */
import '../../core/functions/timeSelection'
import { icon, textOf } from '../../core/markup'
import { dialog } from '../../core/page/dialog'
import { openPart } from '../../core/parts'
import { goTo } from '../../core/redirect'
import { addressOf } from '../../core/rules/delivery'
import { isFilled, isKiosk } from '../../core/state'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { possibleModes } from '../checkout/modes'
import { followChoice } from '../system/screens'
import { isOnlyBranch } from './selection'

const texts = 'cart.selectAddress'

/** How and when the order is wanted from its branch. */
const timeDialog = (): string =>
  vimo.layout.modal({
    id: 'timeDialog',
    title: `${icon('clock-o')} ${textOf('branchs.time.title')}`,
    body: /* html */ `
<p><b>{{name}}</b>{{^isOnly}} <button type="button" class="btn btn-link otherBranch" vimo-lang="branchs.change"></button>{{/isOnly}}</p>
{{#table}}<p>{{table}} <button type="button" class="btn btn-link otherTable" vimo-lang="branchs.time.otherTable"></button></p>{{/table}}
<div class="row">
<label class="col-sm-6 form-group"{{^hasChoice}} hidden{{/hasChoice}}>${textOf(`${texts}.mode`)}
  <select class="form-control" name="time.mode">{{#modes}}<option value="{{mode}}" vimo-lang="system.fields.mode.{{mode}}"{{#isOwn}} selected{{/isOwn}}></option>{{/modes}}</select></label>
<label class="col-sm-6 form-group timeOfDay">${textOf(`${texts}.duetime`)} <select class="form-control timeselection" name="time.duetime"></select></label>
</div>`,
    closeBtn: { label: textOf('system.cancel') },
    btns: `<button type="button" class="btn btn-primary takeTime">${icon('check')} ${textOf('branchs.time.take')}</button>`,
  })

addTemplates('branchs', { timeDialog })

declare module '../../core/templates' {
  interface BranchTemplates {
    timeDialog: typeof timeDialog
  }
}

/** Lets the customer change how and when he wants his order. Its branch stays, unless he wants another one. */
export const changeTime = dialog({
  markup() {
    const { branchs, cart } = vimo.datas
    // The cart's own mode joins the possible ones, so the select can show it even when the branch
    // no longer offers it. Possible modes Carryout and Delivery with a cart on Inhouse give three
    // options; a cart on Delivery gives two, as the set drops the duplicate. A cart without a mode
    // adds an empty list, which `flat()` removes.
    const modes = [...new Set([...possibleModes(cart.branch), cart.mode ?? []].flat())]
    return render('timeDialog', () => template.branchs.timeDialog(), {
      name: branchs[cart.branch ?? '']?.name,
      isOnly: isOnlyBranch(),
      table: vimo.cfg.mobile && !isKiosk() && cart.mode === 'Inhouse' && cart.inhouse_config?.location,
      hasChoice: modes.length > 1,
      modes: modes.map((mode) => ({ mode, isOwn: mode === cart.mode })),
    })
  },
  bind(element) {
    const fields = element.find('select')
    const [mode, time] = [fields.filter('[name="time.mode"]'), fields.filter('[name="time.duetime"]')]
    const offer = (): void => {
      const chosen = vimo.datas.cart.duetime
      // The times depend on the mode, so the select is filled anew at each change of it.
      vimo.functions.forms.timeSelection.generate(time, { mode: String(mode.val()), chosen })
      // A caterer's orders are for a day of their own.
      element.find('.timeOfDay').prop('hidden', mode.val() === 'Catering')
    }
    // The template leaves the time select empty; this first call fills it for the mode selected at
    // the start.
    offer()
    mode.on('change', offer)
    element.on('click', '.otherBranch', () => {
      element.modal('hide')
      vimo.modules.branchs.changeBranch()
    })
    element.on('click', '.otherTable', () => {
      element.modal('hide')
      void openPart(
        () => import('../cart/modules/selectAddress/table'),
        ({ scanTable }) => scanTable(),
      )
    })
    element.on('click', '.takeTime', () => {
      element.modal('hide')
      take(String(mode.val()), time.val())
    })
  },
})

/**
 * Writes the choice into the cart, then sends a delivery that still has no address to the page
 * that asks for one.
 */
function take(mode: string, time: unknown): void {
  const { cart } = vimo.modules
  cart.mode.set(mode)
  // Without a selected time the cart keeps its due time.
  if (time) cart.duetime.set(String(time))
  // The hash is read when the callback runs, so a customer who has left the cart page by then gets
  // no redraw.
  cart.update({}, () => {
    if (location.hash === '#!/cart') cart.main.redraw()
  })
  followChoice()
  const { cart: record, user } = vimo.datas
  if (mode === 'Delivery' && isFilled(user) && !addressOf(record, user))
    goTo('#!/cart/selectAddress/force', 'changeTime')
}
