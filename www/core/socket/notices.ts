import { $ } from '../dom'
import { afterPictures } from '../firstScreen'
import { usePart } from '../parts'
import { slideUp } from '../ui/motion'
import { clearPlace } from '../ui/toasts'
import { toggle } from '../ui/visible'

/** Milliseconds for which "You are connected to the server." stays. */
const shown = 5000
let isLost = false

/** The link to the information menu tells by a red mark that the server is out of reach. */
export function markInfoLink(isOnline: boolean): void {
  $('#InformationsMenuDropdown .infoLink')
    .toggleClass('isOffline faa-ring animated', !isOnline)
    .toggleClass('isOnline', isOnline)
}

/** The displays of the connection: the notices above the page and the information menu. */
export const notices = {
  _reconnectedInfoTimer: undefined as ReturnType<typeof setTimeout> | undefined,

  isOnline(): void {
    markInfoLink(true)
    // A connection proves that there is a network.
    toggle($('#systemMessages .serviceReboot, .networkDown, .socketOffline'), false)
    isLost = false
    afterPictures(() => {
      // The link may have been lost again meanwhile.
      if (isLost) return
      // A slow phone may take longer than that to its first pictures: the time begins when the notice shows.
      clearTimeout(notices._reconnectedInfoTimer)
      notices._reconnectedInfoTimer = setTimeout(() => {
        // Once is enough until the connection is lost: a session may start anew at any time.
        void slideUp($('#systemMessages .socketOnline').addClass('isTold'), 500)
      }, shown)
      toggle($('#systemMessages, .socketOnline:not(.isTold)'), true)
      const notice = $('#systemMessages .socketOnline')[0]
      if (notice) usePart(clearPlace, ({ keepClear }) => keepClear(notice))
    })
  },

  isOffline(): void {
    isLost = true
    clearTimeout(notices._reconnectedInfoTimer)
    markInfoLink(false)
    $('.socketOnline').removeClass('isTold').hide()
    $('.socketOffline').show()
    $('#systemMessages').show()
  },
}
