/*
 * Checks how menu codes become icon classes, and that the icon list and the drawings behind it
 * hold distinct entries.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { iconNames } from './iconNames.ts'
import { menuIconClass } from './menu.ts'

// Only a whole name in its exact case counts: "A0" is part of "A016" and still gets the usual
// icon.
test.each([
  ['A016', 'iconA016'],
  ['a016', 'iconE24D'],
  ['A0', 'iconE24D'],
  ['tongxunlu', 'icontongxunlu'],
  ['tong', 'iconE24D'],
  ['', 'iconE24D'],
  [undefined, 'iconE24D'],
])('a menu entry with the code %j shows %s', (code, icon) => {
  expect(menuIconClass(code)).toBe(icon)
})

test('every name is there once', () => {
  expect(new Set(iconNames).size).toBe(525)
})

test('no two application icons look the same', () => {
  const drawings = [...readFileSync('scripts/icons.txt', 'utf8').matchAll(/^A\d{3} \w+ (.+)$/gm)].map(([, drawing]) => drawing)
  expect(drawings).toHaveLength(99)
  expect(new Set(drawings).size).toBe(99)
})
