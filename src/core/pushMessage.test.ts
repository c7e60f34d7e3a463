/*
 * Checks which title and text a push message yields: those in a text payload, or its own beside an
 * object.
 */
import { expect, test } from 'vitest'
import { readPushMessage } from './pushMessage.ts'

// "x" loses its first and last character, which leaves no pairs and so null.
test.each([
  ['{title=Hello, content=World}', { title: 'Hello', content: 'World' }],
  ['{content=到账 5 元, type=1}', { title: '', content: '到账 5 元' }],
  ['x', null],
  [{ id: 1 }, { title: 'own title', content: 'own text' }],
  [undefined, null],
])('the push payload %j tells %j', (payload, told) => {
  expect(readPushMessage({ title: 'own title', content: 'own text', payload })).toEqual(told)
})
