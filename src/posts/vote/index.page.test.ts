/*
 * Checks that a vote for up to a limited number of options needs a whole limit above zero, and
 * that other types ignore the limit.
 */
import { expect, test } from 'vitest'
import { draftMistake } from '../saveDraft.ts'
import { blankDraft } from '../startDraft.ts'
import type { VoteDraft } from './index.ts'

test.each([['1', '', true], ['1', '0', true], ['1', '1.5', true], ['1', '2', false], ['2', '', false]])(
  'a vote of the type %s with the limit "%s" is open to nobody: %s', (type, limit, isMistaken) => {
    const draft = blankDraft('Fresh', '2', '投票') as VoteDraft
    const voters = [{ id: '027-1', name: '陈思远' }]
    const options = draft.vote.options.map(option => ({ ...option, content: '千岛湖' }))
    // Everything else that is required is filled in, so only the limit can be the mistake.
    Object.assign(draft, { text: '团建', time: '2026-12-31 12:00', vote: { ...draft.vote, type, limit, voters, options } })
    expect(draftMistake(draft)).toBe(isMistaken ? '请输入投票上限' : undefined)
  })
