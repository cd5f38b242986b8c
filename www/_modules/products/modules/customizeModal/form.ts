// The form in which a customer puts a product together, in the dialog, on a page or among the products of a category.
import '../single/choices'
import './template'
import './behaviour'
import './modules/mapProduct/dialog'
import './modules/mapProduct/completing'
import './modules/mapProduct/controls'
import './modules/mapProduct/insideInclusion'
import './modules/mapProduct/upsellers'
