import { vimo } from '../vimo'

export const ErrorTracker = {
  init(_options: { force?: boolean; onError?: (payload: unknown, error?: Error) => void } = {}): false | undefined {
    return undefined
  },
}

/** Sends an error report to the ordering server and, unless told otherwise, a picture of the page. */
export function _sendErrorTrackingInfos(
  _payload: unknown,
  _error?: Error,
  _options?: { noScreenShot?: boolean },
): string | undefined {
  return undefined
}

vimo.functions.ErrorTracker = ErrorTracker
vimo._sendErrorTrackingInfos = _sendErrorTrackingInfos

declare module '../vimo' {
  interface Functions {
    ErrorTracker: typeof ErrorTracker
  }
  interface Root {
    _sendErrorTrackingInfos: typeof _sendErrorTrackingInfos
  }
}
