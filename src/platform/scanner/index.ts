import { askPart } from '../parts.ts'

/** Reads a QR code or barcode with the camera, or from a picture when `album` allows it; null when the user gave up. */
export const scanCode = ({ album = false } = {}) => askPart<string>(() => import('./ScannerView.vue'), { album })
