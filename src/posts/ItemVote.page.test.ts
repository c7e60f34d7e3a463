/*
 * Mounts the vote in an element of its own, opens the list of voters by a click and compares the
 * texts, joined in page order. Polling gives Vue the time to render after the click.
 */
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import type { Item } from './item.ts'
import ItemVote from './ItemVote.vue'

const people = (names: string) => names.split(' ').map(name => ({ id: name, name }))

test.each([
  ['people', '甲 乙 丙 丁', '3票 75.00% 投票人数3/4 未投票 丁 已投票 甲、乙、丙'],
  ['a department', '销售部', '3票 100.00% 投票人数3 已投票 甲、乙、丙'],
])('a vote of %s shows how it stands', async (_whom, voters, expected) => {
  const item = { id: '1', kind: 'Fresh' } as Item
  const vote = {
    options: [{ id: '0', content: '西湖', count: 3 }], type: '0', limit: '', isAnonymous: false, deadline: '',
    voters: people(voters), voted: people('甲 乙 丙'), hasVoted: true,
  }
  const place = document.createElement('div')
  createApp(ItemVote, { item, vote }).mount(place)
  place.querySelector<HTMLElement>('.item-vote__voters')!.click()
  const told = () => [...place.querySelectorAll('.item-vote__option small, .item-vote__voters, dl > *')].map(({ textContent }) => textContent.trim())
  await expect.poll(() => told().join(' ')).toBe(expected)
})
