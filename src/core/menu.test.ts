import { expect, test } from 'vitest'
import { iconNames } from './iconNames.ts'
import { menuIconClass } from './menu.ts'

test.each([
  ['A016', 'iconA016'],
  ['a016', 'iconE24D'],
  ['tongxunlu', 'icontongxunlu'],
  ['rocket', 'iconE24D'],
  ['', 'iconE24D'],
  [undefined, 'iconE24D'],
])('a menu entry with the code %j shows %s', (code, icon) => {
  expect(menuIconClass(code)).toBe(icon)
})

test('every name is there once', () => {
  expect(new Set(iconNames).size).toBe(525)
})
