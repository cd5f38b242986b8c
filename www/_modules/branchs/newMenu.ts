import { escapeMarkup, textOf } from '../../core/markup'
import { question } from '../../core/page/dialog'
import { vimo } from '../../core/vimo'

const texts = 'cart.selectAddress.newMenu'

/** Asks whether the customer wants a branch whose menu leaves nothing of his cart. */
export const agreesToMenu = (branch: string): Promise<boolean> =>
  question({
    title: textOf(`${texts}.title`),
    text: `<b>${escapeMarkup(vimo.datas.branchs[branch]?.name ?? '')}</b> ${textOf(`${texts}.text`)}`,
    yes: textOf(`${texts}.yes`),
    no: textOf('system.cancel'),
    isDangerous: true,
  })
