import { expect, test, vi } from 'vitest'
import { pickFile } from './files.ts'

test('whoever taps twice gets the file that they pick in the first dialog', async () => {
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {})
  const picked = pickFile()
  void pickFile()
  const choice = new DataTransfer()
  choice.items.add(new File(['ok'], '合同.pdf'))
  const [field] = click.mock.contexts as HTMLInputElement[]
  field!.files = choice.files
  field!.dispatchEvent(new Event('change'))
  expect(await picked).toMatchObject({ name: '合同.pdf', size: 2 })
  expect(document.querySelector('input')).toBeNull()
})
