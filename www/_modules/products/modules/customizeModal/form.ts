// The form in which a customer puts a product together, in the dialog, on a page or among the products of a category.
import './template'
import './modules/mapProduct/dialog'
