// What follows the start screen until branch and mode are chosen, here or at a kiosk.
import './boxes'
import './branchMap'
import './kioskPage'
import './modePage'
import './modules/namePrompt/namePrompt'
import './results'
