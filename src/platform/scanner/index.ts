import { ask } from '../questions/questions.ts'

/** Reads a QR code or barcode with the camera, or from a picture when `album` allows it; null when the user gave up. */
export async function scanCode({ album = false } = {}): Promise<string | null> {
  return ask<string>((await import('./ScannerView.vue')).default, { album })
}
