/*
 * Checks which answer `useAnswer` keeps when replies overlap or fail. `slowAnswer` collects a
 * function for each question, with which the test replies when it likes. The first question is
 * asked on creation, so index 0 belongs to it and index 1 to the call of `load`.
 */
import { expect, test } from 'vitest'
import { useAnswer } from './useAnswer.ts'
import { failure } from '@/core/request/types.ts'

type Reply = string | ReturnType<typeof failure<string>>

/** Questions whose answers the test gives, in any order. */
function slowAnswer() {
  const answers: ((reply: Reply | Promise<Reply>) => Promise<void>)[] = []
  const state = useAnswer(() => new Promise<Reply>(resolve => {
    // The timeout lets `load` finish its own waiting before the test looks at the state.
    answers.push(async reply => (resolve(reply), await new Promise(done => setTimeout(done))))
  }))
  return { state, answers }
}

test('the answer to the newest question counts, in whichever order they come', async () => {
  const { state, answers } = slowAnswer()
  void state.load()
  await answers[1]!('new')
  // This reply belongs to the first turn while the second is current, so `load` drops it.
  await answers[0]!(failure('refused'))
  expect(state).toMatchObject({ answer: 'new', failed: false, loading: null })
})

test.each([
  ['stays while the network is gone', async () => failure<string>('offline'), { answer: 'old', failed: false }],
  ['gives way to a refusal', async () => failure<string>('refused', '已删除'), { answer: undefined, failed: true, msg: '已删除' }],
  ['gives way to an error of our own, which ends the waiting', async () => { throw new Error('unforeseen') }, { answer: undefined, failed: true }],
])('what is known %s', async (_, reply, expected) => {
  const { state, answers } = slowAnswer()
  await answers[0]!('old')
  void state.load()
  await answers[1]!(reply())
  expect(state).toMatchObject({ ...expected, loading: null })
})
