import { $ } from '../dom'
import { slideUp } from '../ui/motion'

/** Milliseconds for which "You are connected to the server." stays. */
const shown = 5000

/** The displays of the connection: the notices above the page and the information menu. */
export const notices = {
  _reconnectedInfoTimer: undefined as ReturnType<typeof setTimeout> | undefined,

  isOnline(): void {
    $('#InformationsMenuDropdown .infoLink').removeClass('isOffline faa-ring animated').addClass('isOnline')
    // A connection proves that there is a network.
    $('#systemMessages .serviceReboot, .networkDown').hide()
    $('.socketOnline').not('.isTold').show()
    $('.socketOffline').hide()
    $('#systemMessages').show()
    clearTimeout(notices._reconnectedInfoTimer)
    notices._reconnectedInfoTimer = setTimeout(() => {
      // Once is enough until the connection is lost: a session may start anew at any time.
      void slideUp($('#systemMessages .socketOnline').addClass('isTold'), 500)
    }, shown)
  },

  isOffline(): void {
    clearTimeout(notices._reconnectedInfoTimer)
    $('#InformationsMenuDropdown .infoLink').addClass('isOffline faa-ring animated').removeClass('isOnline')
    $('.socketOnline').removeClass('isTold').hide()
    $('.socketOffline').show()
    $('#systemMessages').show()
  },
}
