// The form in which a customer puts a product together, in the dialog, on a page or among the products of a category.
import './template'
import './behaviour'
import './modules/mapProduct/dialog'
