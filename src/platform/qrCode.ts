/*
 * Draws a text as a QR code and passes it on as a PNG file, loading lean-qr on demand.
 */
import { fileAddress } from './files.ts'

export async function drawQrCode(text: string, name = '二维码'): Promise<string> {
  const { generate } = await import('lean-qr')
  const picture = await fetch(generate(text).toDataURL({ scale: 12, off: [255, 255, 255] }))
  return fileAddress(await picture.blob(), `${name}.png`)
}
