import './changelog'
import './legal'
