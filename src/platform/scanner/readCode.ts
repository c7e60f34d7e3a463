import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'

type Picture = HTMLVideoElement | Blob

let detector: { detect(picture: Picture): Promise<{ rawValue: string }[]> } | undefined

/** Some phones have a reader of their own; others only its name, with nothing behind it. For them, the client loads one. */
async function createDetector() {
  const Own = (window as { BarcodeDetector?: typeof BarcodeDetector }).BarcodeDetector
  const formats = await Own?.getSupportedFormats().catch(() => null)
  if (Own && formats?.includes('qr_code')) return new Own()
  prepareZXingModule({ overrides: { locateFile: () => reader } })
  return new BarcodeDetector()
}

export async function readCode(picture: Picture): Promise<string | null> {
  detector ??= await createDetector()
  const [code] = await detector.detect(picture)
  return code?.rawValue ?? null
}
