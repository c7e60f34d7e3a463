/*
 * Draws a text as a QR code or a Code 128 barcode and returns it as SVG, 150 wide unless the
 * request says otherwise.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { type Call, demand, type Endpoints, FileReply, Refusal } from '../call.ts'

type Format = 'QRCode' | 'Code128'

/** Plays the outside service for pictures of codes. */
export const codes: Endpoints<Call> = { 'GET /qrcode/gen': draw('QRCode'), 'GET /barcode/gen': draw('Code128') }

function draw(format: Format) {
  return async ({ query }: Call) =>
    new FileReply('image/svg+xml', (await drawCode(demand(query, 't'), format, Number(query.w || 150))).svg)
}

export async function drawCode(text: string, format: Format, width: number) {
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  // The module's binary is read from the installed package and must be handed over before the
  // first drawing, so that the library need not fetch it.
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasm)).buffer } })
  const { svg, image, error } = await writeBarcode(text, { format, scale: -width, addQuietZones: true })
  if (error || !image) throw new Refusal('条码无法表示这段文字')
  return { svg, image }
}
