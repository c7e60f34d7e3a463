import { expect, test } from 'vitest'
import { authoFun } from './autho.ts'

test.each([
  ['add', true, true, false, true, null],
  ['add', true, false, true, null, false],
  ['edit', false, false, true, true, null],
  ['edit', false, true, false, false, null],
  ['', true, true, true, null, null],
])('judges mode "%s" with read %s, create %s, update %s', (mode, read, create, update, g_entity, eisable) => {
  expect(authoFun(mode, read, create, update)).toEqual({ g_entity, eisable })
})
