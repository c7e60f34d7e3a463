import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { type Call, demand, type Endpoints, FileReply, Refusal } from '../call.ts'

const draw = (format: 'QRCode' | 'Code128') => async ({ query }: Call) => {
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasm)).buffer } })
  const { svg, error } = await writeBarcode(demand(query, 't'), { format, scale: -Number(query.w || 150), addQuietZones: true })
  if (error) throw new Refusal('条码无法表示这段文字')
  return new FileReply('image/svg+xml', svg)
}

/** Plays the outside service for pictures of codes. */
export const codes: Endpoints<Call> = { 'GET /qrcode/gen': draw('QRCode'), 'GET /barcode/gen': draw('Code128') }
