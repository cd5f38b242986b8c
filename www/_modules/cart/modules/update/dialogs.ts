import { forVisitor } from '../../../../core/customer'
import { $, type Target } from '../../../../core/dom'
import { openPart, usePart } from '../../../../core/parts'
import { vimo } from '../../../../core/vimo'
import { byId, within } from '../../names'

/** Tells how several people order together. */
export function howTo(): void {
  void openPart(
    () => import('./howTo'),
    ({ openHowTo }) => openHowTo(),
  )
}

/** Asks the device where it is, which may take a moment. Whoever has gone on without it isn't led back. */
export function getPosition(cback?: Parameters<typeof vimo.functions.geoLocation.getPosition>[0]): void {
  const { hash } = location
  const then = forVisitor(cback)
  vimo.blockUI()
  vimo.functions.geoLocation.getPosition((position) => {
    vimo.unblockUI()
    if (location.hash === hash) then(position)
  })
}

/** Opens the cart from the buttons inside the container. */
export function viewCart(container: Target = 'body'): void {
  $(container as JQuery)
    .find(within('viewCart'))
    .off('click.viewCart')
    .on('click.viewCart', () => {
      vimo.modules.categories.showHideNav('hide')
      vimo.scrollTo(byId('top'), 300)
      vimo.log('cart.bind.viewCart, goto #!/cart')
      location.hash = '#!/cart'
    })
}

const calculator = (): Promise<typeof import('./calculator')> => import('./calculator')

/** Lets the buttons work that tell what a parcel costs. */
export function calculateDelivery(): void {
  const buttons = $('.deliveryCalculator').off('click.calculator')
  if (!buttons.length) return
  usePart(calculator, () => {})
  buttons.on('click.calculator', () => void openPart(calculator, ({ openCalculator }) => openCalculator()))
}
