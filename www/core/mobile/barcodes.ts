import { merge } from '../merge'
import { vimo } from '../vimo'
import { phoneShell } from './shell'

/** What the scanner plug-in read. */
export interface ScannedCode {
  text: string
  format: string
  cancelled: boolean
}
export interface ScanResult extends ScannedCode {
  result: 'success' | 'error'
  /** The code is not of the kind that was asked for. */
  error?: 'invalid_format'
}

export interface ScanOptions {
  preferFrontCamera?: boolean
  showFlipCameraButton?: boolean
  showTorchButton?: boolean
  torchOn?: boolean
  saveHistory?: boolean
  prompt?: string
  /** Milliseconds for which the text that was read stays in view. */
  resultDisplayDuration?: number
  /** Kinds of code, separated by commas; the plug-in's own choice without it. */
  formats?: string
  orientation?: 'portrait' | 'landscape'
  disableAnimations?: boolean
  disableSuccessBeep?: boolean
}
export interface ScanRequest {
  /** "QR", or a list of formats of the plug-in. */
  type?: string
  onResult: (result: ScanResult) => void
  onError?: (error: unknown) => void
  options?: ScanOptions
}

/** The scanner plug-in of the phone shell. */
export interface ScannerPlugin {
  scan: (found: (code: ScannedCode) => void, failed: (error: unknown) => void, options: ScanOptions) => void
}

const qrCode = 'QR_CODE'

export function scan({ type, onResult, onError, options }: ScanRequest): void {
  const scanner = phoneShell()?.scanner
  if (!scanner) return onError?.(new Error('This device has no scanner.'))
  const isQr = type === 'QR'
  const defaults: ScanOptions = {
    preferFrontCamera: false,
    showFlipCameraButton: true,
    showTorchButton: true,
    torchOn: false,
    saveHistory: false,
    prompt: vimo.functions.language.getLocale(isQr ? 'device.scan.qr' : 'device.scan.barcode'),
    resultDisplayDuration: 200,
    formats: isQr ? qrCode : type,
    orientation: 'portrait',
    disableAnimations: true,
    disableSuccessBeep: false,
  }
  const found = (code: ScannedCode): void => {
    const isWrong = isQr && Boolean(code.format) && code.format !== qrCode
    onResult({
      ...code,
      result: code.text && !isWrong ? 'success' : 'error',
      ...(isWrong && { error: 'invalid_format' }),
    })
  }
  const fail = (error: unknown): void => onError?.(error)
  try {
    scanner.scan(found, fail, merge(defaults, options))
  } catch (error) {
    fail(error)
  }
}

declare module './shell' {
  interface PhoneShell {
    scanner?: ScannerPlugin
  }
}
