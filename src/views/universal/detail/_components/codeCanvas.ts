/*
 * Paints an invitation on a sheet of 343 by 553 units and resolves to the address of the saved
 * picture. The pictures are awaited first; after that the drawing runs in one go, and later
 * strokes lie over earlier ones.
 */
import { breakText } from './breakText.ts'
import { cover, loadPicture, loadPortrait, openSheet, savePoster, widthOf, write } from './poster.ts'

/** What an invitation's poster shows. */
export interface Invitation {
  guest: string
  /** What the guest is invited as. */
  kind: string
  customer: string
  /** The address of the customer's picture. */
  picture: string
  meeting: string
  place: string
  start: string
  end: string
}

/** Draws the poster that lets a guest in: the address of its picture. */
export async function codeCanvas(invitation: Invitation, code: string | null): Promise<string> {
  const pen = openSheet(343, 553, 6)
  // An empty or null code stays falsy here and leaves the corner blank. A flag or code that fails
  // to load rejects the whole poster, while the portrait has a substitute.
  const [picture, flag, qr] = await Promise.all([
    loadPortrait(invitation.picture), loadPicture('/static/huodongbiao.png'), code && loadPicture(code),
  ])

  cover(pen, picture, 0, 0, 343, 330)
  const shade = pen.createLinearGradient(0, 214, 0, 343)
  shade.addColorStop(0, 'rgba(30, 33, 51, 0)')
  shade.addColorStop(1, 'rgba(7, 8, 16, 0.6)')
  pen.fillStyle = shade
  pen.fillRect(0, 214, 343, 116)

  write(pen, invitation.guest, 24, 281, '600 28px', '#fff')
  write(pen, invitation.kind, 32 + widthOf(pen, invitation.guest, '600 28px'), 278, '16px', '#fff')
  write(pen, invitation.customer, 24, 314, '14px', '#fff')

  pen.drawImage(flag, 24, 370, 14, 18)
  write(pen, invitation.meeting, 44, 388, '16px', '#ff864b')

  write(pen, '地址', 24, 415, '12px', '#999')
  const lines = breakText(invitation.place, 168, sign => widthOf(pen, sign, '14px'))
  lines.forEach((line, index) => write(pen, line, 24, 433 + index * 20, '14px', '#666'))
  // This is the baseline of the last address line: two lines stand at 433 and 453, and 413 + 2 *
  // 20 is 453. Three lines put the end time at 527, still on the sheet.
  const below = 413 + lines.length * 20
  write(pen, '时间 :', 24, below + 23, '12px', '#999')
  write(pen, `${invitation.start} -`, 24, below + 39, '12px', '#666')
  write(pen, invitation.end, 24, below + 54, '12px', '#666')

  if (qr) {
    pen.drawImage(qr, 213, 412, 108, 108)
    pen.beginPath()
    pen.roundRect(211, 409, 112, 112, 3)
    pen.strokeStyle = '#d9dee9'
    pen.stroke()
  }
  return savePoster(pen, '入场码')
}
