/*
 * Builds the progress bar of the checkout as markup and registers it when the module is loaded.
 * The list of steps is turned into one block each, and the declaration at the end makes the
 * template known to the type of the template tree.
 */
import { addTemplates } from '../../core/templates'

/**
 * The order here is the order on the page. Labels are markup and go in unescaped.
 */
const steps: { name: string; icon: string; label: string }[] = [
  { name: 'cart', icon: 'shopping-cart', label: text('cart') },
  { name: 'signin', icon: 'user', label: text('signin') },
  {
    name: 'address',
    icon: 'map-marker',
    label: `<span class="modespecific Delivery mode-Delivery">${text('address')}</span><span class="modespecific Carryout Inhouse Catering mode-Carryout mode-Inhouse mode-Catering">${text('branch')}</span>`,
  },
  { name: 'complements', icon: 'plus', label: text('pushProds') },
  { name: 'checkout', icon: 'credit-card', label: text('confirm') },
  { name: 'process', icon: 'cutlery', label: text('process') },
]

/**
 * Has to be a hoisted function: `steps` calls it while the module loads, before this place is
 * reached.
 */
function text(step: string): string {
  return `<span vimo-lang="checkout.progress.steps.${step}"></span>`
}

const progress = {
  /** How far the customer has come on the way to a sent order. Shown on the pages of that way only. */
  base: (): string => /* html */ `
<div class="checkoutProgressSteps" style="display: none">
  ${steps
    .map(
      ({ name, icon, label }) => /* html */ `
  <div class="checkoutStep checkout-step-${name}${name === 'cart' ? ' completed' : ''}">
    <div class="stepLabel"><i class="fa fa-${icon}" aria-hidden="true"></i> ${label}</div>
    <div class="stepBar"></div>
    <div class="stepCircle"><i class="fa fa-check" aria-hidden="true"></i></div>
  </div>`,
    )
    .join('')}
  <div class="progressTrack"><div class="progressBar" data-current="0"></div></div>
</div>`,
}

addTemplates('checkout', { progress })

declare module '../../core/templates' {
  interface TemplateTree {
    checkout: CheckoutTemplates
  }
  interface CheckoutTemplates {
    progress: typeof progress
  }
}
