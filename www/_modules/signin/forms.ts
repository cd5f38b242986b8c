import '../signup/newcomers'
import './passwordReset'
import './search'
import './social'

export { showRefusal } from './form'
