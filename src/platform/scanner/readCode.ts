import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'

type Picture = HTMLVideoElement | Blob

let detector: { detect(picture: Picture): Promise<{ rawValue: string }[]> } | undefined

/** Some phones have a reader of their own; for others, the client loads one. */
function createDetector() {
  if ('BarcodeDetector' in window) return new (window.BarcodeDetector as typeof BarcodeDetector)()
  prepareZXingModule({ overrides: { locateFile: () => reader } })
  return new BarcodeDetector()
}

export async function readCode(picture: Picture): Promise<string | null> {
  detector ??= createDetector()
  const [code] = await detector.detect(picture)
  return code?.rawValue ?? null
}
