/*
 * Checks in a parsed page whether `markdown` leaves a picture in place or turns it into a link.
 */
import { expect, test } from 'vitest'
import { markdown } from './markdown.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'

test.each([
  ['https://img.example/acme/a.png', 'img'],
  ['/static/tab/ai.png', 'img'],
  ['https://img.example/other/a.png?d=100', 'a'],
  ['https://img.example.evil.example/a.png', 'a'],
  ['//evil.example/a.png', 'a'],
])('a picture at %s is shown as <%s>', (address, expected) => {
  // The path counts as well as the host: `/other/a.png` does not begin with `/acme/`, so it
  // becomes a link.
  storage.set('userinfo', { imgBucketDomain: 'https://img.example/acme/' } as UserInfo)
  const shown = new DOMParser().parseFromString(markdown(`看![图](${address})`), 'text/html')
  expect([...shown.querySelectorAll('img, a')].map(({ localName }) => localName)).toEqual([expected])
})
