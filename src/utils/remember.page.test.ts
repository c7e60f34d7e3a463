import { expect, test } from 'vitest'
import { remember } from './remember.ts'
import { ResponseData } from '@/core/request/types.ts'

test('an empty reply is asked for again, and changes nothing for those who wait for changes', async () => {
  let asked = 0
  const { known, of } = remember<{ fields: string[] }>(async () => {
    asked++
    return Object.assign(new ResponseData<{ fields: string[] }>().setData({ fields: [] }), { isBlank: true })
  })
  await of('Account')
  const first = known.Account
  await of('Account')
  expect(asked).toBe(2)
  expect(known.Account).toBe(first)
})
