import 'driver.js/dist/driver.css'
import '../../../../styles/tour.scss'
import { type Driver, type DriveStep, driver } from 'driver.js'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { closeOnBack } from '../../../../core/ui/back'
import { isCalm } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'

const text = (name: string): string => vimo.functions.language.getLocale(`home.howTo.${name}`)
const mode = (): unknown => $('[name="search.mode"]').val()

/** Shows a field with what to do there, and goes on once that is done. In some modes a step is left out. */
function step(name: string, selector: string, more: { isLeftOut?: () => boolean; canSkip?: boolean } = {}): DriveStep {
  const element = (): Element => {
    const field = more.isLeftOut?.() ? undefined : $(selector).filter(':visible').get(0)
    // The tour passes over a step whose element the page lacks.
    return (field?.closest('.input-group') ?? field) as Element
  }
  return {
    element,
    // After the click, a list or field waits for the choice.
    advanceOn: {
      event: ['click', 'change'],
      when: (_field, _step, { event }) => event.type === 'change' || !$(event.target as Element).is('select, input'),
    },
    popover: {
      description: text(name),
      showButtons: more.canSkip ? ['next', 'close'] : ['close'],
      nextBtnText: text('next'),
      closeBtnLabel: text('close'),
    },
  }
}

const howTo = {
  _instance: undefined as Driver | undefined,

  /** Leads the customer through the search for his branch. */
  start(): void {
    vimo.log('The guided tour starts')
    // A merchant's script may start it before the texts have come.
    until(() => text('mode'), { every: 100, limit: patience }, begin)
  },
}

/** Milliseconds for which the tour waits for its texts. */
const patience = 10_000

function begin(): void {
  howTo._instance?.destroy()
  // A small window begins with the choice of what to do.
  if (!$('.newCustomerBox').is(':visible')) vimo.modules.home.mobileBtnsClick('newCustomerBox')
  const isDelivery = (): boolean => mode() === 'Delivery'
  const tour = driver({
    animate: !isCalm(),
    skipMissingElement: true,
    popoverClass: 'homeTour',
    steps: [
      step('mode', '.modeTiles'),
      step('duetime', '[name="search.duetime"]'),
      step('state', '[name="search.state"]', { isLeftOut: isDelivery, canSkip: true }),
      step('city', '[name="search.city"]', { isLeftOut: isDelivery, canSkip: true }),
      step('address', '[name="search.address"]', { isLeftOut: () => mode() === 'Carryout', canSkip: true }),
      step('search', '.newCustomerBox .submitBtn'),
    ],
  })
  howTo._instance = tour
  tour.drive()
  closeOnBack({ isOpen: tour.isActive, close: tour.destroy, isOfPage: true })
}

join(vimo.modules.home, { howTo })

declare module '../../../../core/vimo' {
  interface HomeModules {
    howTo: typeof howTo
  }
}
