import { expect, test } from 'vitest'
import { createApp } from 'vue'
import VoteCard from './Card.vue'
import type { VoteItem } from './index.ts'

const people = (names: string) => names.split(' ').map(name => ({ id: name, name }))

test.each([
  ['people', '甲 乙 丙 丁', '3票 75.00% 投票人数3/4 未投票 丁 已投票 甲、乙、丙'],
  ['a department', '销售部', '3票 100.00% 投票人数3 已投票 甲、乙、丙'],
])('a vote of %s shows how it stands', async (_whom, voters, expected) => {
  const vote = {
    options: [{ id: '0', content: '西湖', count: 3 }], type: '0', limit: '', isAnonymous: false, deadline: '',
    voters: people(voters), voted: people('甲 乙 丙'), hasVoted: true,
  }
  const place = document.createElement('div')
  createApp(VoteCard, { item: { vote } as VoteItem }).mount(place)
  place.querySelector<HTMLElement>('.vote-card__voters')!.click()
  const told = () => [...place.querySelectorAll('.vote-card__option small, .vote-card__voters, dl > *')].map(({ textContent }) => textContent.trim())
  await expect.poll(() => told().join(' ')).toBe(expected)
})
