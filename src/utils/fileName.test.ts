/*
 * Pins down the name that `fileNameOf` finds in an address, or its fixed replacement.
 */
import { expect, test } from 'vitest'
import { fileNameOf } from './fileName.ts'

// `1_..%2F..%5Cx.pdf` gives `x.pdf` only because decoding comes before the split at slashes. The
// control and direction characters around `afdp.exe` go after that.
test.each([
  ['https://files.example.com/get?name=1698_report.xlsx', 'report.xlsx'],
  ['https://files.example.com/get?a=1_old.pdf&name=2_%E6%8A%A5%E4%BB%B7.pdf&token=x.y', '报价.pdf'],
  ['https://files.example.com/upload/5f/contract.pdf?expires=9', 'contract.pdf'],
  ['https://files.example.com/get?name=1_../x.pdf', 'x.pdf'],
  ['https://files.example.com/get?name=1_..%2F..%5Cx.pdf', 'x.pdf'],
  ['https://files.example.com/a%2F..', '下载文件'],
  ['https://files.example.com/', '下载文件'],
  ['https://files.example.com/%00a%0A%E2%80%AEfdp.exe', 'afdp.exe'],
  ['https://files.example.com/100%.pdf', '100%.pdf'],
  ['blob:https://client.example.com/5f2c-11#/收款码.png', '收款码.png'],
])('names the file of %s', (address, name) => expect(fileNameOf(address)).toBe(name))
