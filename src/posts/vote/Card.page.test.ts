/*
 * Mounts the card of a vote, opens its list of voters and compares the visible texts, joined by
 * spaces, with one expected line. The rows vary who may vote and who has voted, while the single
 * option keeps its count of 3.
 */
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import VoteCard from './Card.vue'
import type { VoteItem } from './index.ts'

/** Where a name has no id, the server sent none. */
const people = (names: string) => names.split(' ').map(text => {
  // "甲:1" gives a name and an id, "甲" an empty id, and ":5" an empty name.
  const [name = '', id = ''] = text.split(':')
  return { id, name }
})

// The share is counted by those who may vote: 3 of 4 people make 75.00%, 3 of 5 make 60.00%. For a
// department the 3 who voted are the whole.
test.each([
  ['people', '甲:1 乙:2 丙:3 丁:4', '3票 75.00% 投票人数3/4 未投票 丁 已投票 甲、乙、丙'],
  ['namesakes', '甲:1 乙:2 丙:3 甲:4', '3票 75.00% 投票人数3/4 未投票 甲 已投票 甲、乙、丙'],
  ['people without ids', '甲 乙 丙 丁', '3票 75.00% 投票人数3/4 未投票 丁 已投票 甲、乙、丙'],
  ['a department', '销售部:9', '3票 100.00% 投票人数3 已投票 甲、乙、丙'],
  ['people of whom 乙 was deleted', '甲:1 丙:2 甲:3 丁:4 :5', '3票 60.00% 投票人数3/5 未投票 甲、丁 已投票 甲、丙', '甲:1 丙:2 :3'],
  ['people in secret', '甲:1 乙:2 丙:3 丁:4', '3票 75.00% 投票人数3/4 匿名投票', ':1 :2 :3'],
])('a vote of %s shows how it stands', async (whom, voters, expected, voted = '甲:1 乙:2 丙:3') => {
  const vote = {
    options: [{ id: '0', content: '西湖', count: 3 }], type: '0', limit: '', isAnonymous: whom === 'people in secret', deadline: '',
    voters: people(voters), voted: people(voted), hasVoted: true,
  }
  const place = document.createElement('div')
  createApp(VoteCard, { item: { vote } as VoteItem }).mount(place)
  place.querySelector<HTMLElement>('.vote-card__voters')!.click()
  const told = () => [...place.querySelectorAll('.vote-card__option small, .vote-card__voters, dl > *')].map(({ textContent }) => textContent.trim())
  // Vue updates the page some time after the click, so the texts are read anew until they match.
  await expect.poll(() => told().join(' ')).toBe(expected)
})
