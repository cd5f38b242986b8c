// What a customer pays with. His cards and his balance read each other at once, so they come together.
import '../loyalty/gateways'
import './modules/cards/cards'
import './modules/prepaid/prepaid'
