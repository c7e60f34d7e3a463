import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'

type Picture = HTMLVideoElement | Blob

let detector: { detect(picture: Picture): Promise<{ rawValue: string }[]> } | undefined

/** The phone's own reader where it has one, else one that the client brings along. */
function createDetector() {
  if ('BarcodeDetector' in window) return new (window.BarcodeDetector as typeof BarcodeDetector)()
  prepareZXingModule({ overrides: { locateFile: () => reader } })
  return new BarcodeDetector()
}

/** The text of a QR code or barcode in a picture; null when there is none. */
export async function readCode(picture: Picture): Promise<string | null> {
  detector ??= createDetector()
  const [code] = await detector.detect(picture)
  return code?.rawValue ?? null
}
