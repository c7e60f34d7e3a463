import { expect, test } from 'vitest'
import { readDesktopCode } from './desktopCode.ts'

const read = (address: string) => readDesktopCode(`TIV@@qrCodeUrl=${address}?entity=Account&qrCodeUid=a=b`)

test.each([
  ['https://any.example/login/desktop', '/login/desktop'],
  ['HTTP://user:word@any.example:8080/pc/../login/desktop', '/login/desktop'],
  ['https://any.example/gw/qrCodeState/update', '/gw/qrCodeState/update'],
])('a sign-in at a desktop: %s', (address, path) => {
  expect(read(address)).toEqual({ path: `${path}?entity=Account&qrCodeUid=a=b`, uid: 'a=b' })
})

test.each([
  'https://any.example/gw/customentity/delete',
  'https://any.example/GW/customentity/delete',
  'https://any.example/tiv/gw/customentity/delete',
  'https://any.example/login/../gw/customentity/delete',
  'https://any.example/login/%2E%2e/gw/customentity/delete',
  'https://any.example/gw/qrCodeState/update/../../customentity/delete',
  'https://any.example\\gw\\customentity\\delete',
  'https://any.example/%67w/customentity/delete',
  'https://any.example//gw;a/customentity/delete',
  'https://any.example/gw;a/customentity/delete',
  'https://any.example/appLogin/updateUserPassword',
  'https://any.example/worklogin/h5_bind',
  'https://any.example/login/registerInMobilePhone',
  'ftp://any.example/login/desktop',
  'javascript:alert(1)//login/desktop',
  '/login/desktop',
])('no sign-in at a desktop: %s', address => {
  expect(read(address)).toBeNull()
})
