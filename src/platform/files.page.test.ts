/*
 * Runs picking and showing in a real page, with the file dialog and the new tab mocked.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { pickFile, viewFile } from './files.ts'

test('whoever taps twice gets the file that they pick in the first dialog', async () => {
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {})
  const picked = pickFile()
  void pickFile()
  const choice = new DataTransfer()
  choice.items.add(new File(['ok'], '合同.pdf'))
  // `contexts` holds the `this` of each click, so the first is the field of the first tap.
  const [field] = click.mock.contexts as HTMLInputElement[]
  field!.files = choice.files
  field!.dispatchEvent(new Event('change'))
  expect(await picked).toMatchObject({ name: '合同.pdf', size: 2 })
  // The first answer removes both fields; the second promise stays pending.
  expect(document.querySelector('input')).toBeNull()
})

test.each([
  ['合同.pdf', true, 'shown'],
  ['合同.pdf', false, 'unknown'],
  ['现场.mp4', false, 'shown'],
  // Chromium does not play the films of iPhones.
  ['IMG_0042.MOV', false, 'unknown'],
  ['说明.txt', false, 'shown'],
])('a browser is given %s to show only if it can (PDF: %s)', (name, pdfViewerEnabled, expected) => {
  onTestFinished(() => void vi.restoreAllMocks())
  vi.spyOn(navigator, 'pdfViewerEnabled', 'get').mockReturnValue(pdfViewerEnabled)
  // Any window counts as opened; null would give "blocked".
  const open = vi.spyOn(window, 'open').mockReturnValue(window)
  expect(viewFile(new Blob(['ok']), name)).toBe(expected)
  // "unknown" is answered before `open` is reached.
  expect(open).toHaveBeenCalledTimes(expected === 'shown' ? 1 : 0)
})
