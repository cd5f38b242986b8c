// The pages of the menu with all that belongs to them, which load behind the first screen.
import './dishes'
import '../categories/navigation'
import './controls'
import './customers'
import './search'
import './customize/adding/addToCart'
import './modules/single/single'
