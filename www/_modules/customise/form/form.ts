// The form in which a customer puts a product together, in the dialog, on a page or among the products of a category.
import './fillChoices'
import './template'
import './banner'
import '../dialog'
import './completing'
import './controls'
import './insideInclusion'
import './upsellers'
