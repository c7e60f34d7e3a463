import { expect, test, vi } from 'vitest'

vi.mock('@/core/session.ts', () => ({ signedInUser: () => ({ userId: '027-1', mobilePhone: '13800000002' }) }))
vi.mock('@/platform/index.ts', () => ({ thePhone: () => undefined }))
const { callRecordOf } = await import('./callRecord.ts')

const start = new Date(2026, 2, 1, 9).getTime()

test.each([
  // [seconds, recording is on, length of the recording, where it is stored], what is filed
  [16, false, 0, '', { state: '1', duration: '00:00:00', startTime: '2026-03-01 09:00:00' }],
  [14, false, 0, '', { state: '0' }],
  [20, true, 0, '', { state: '0', durationSecond: 0 }],
  [30, true, 0, '', { state: '1', startTime: '2026-03-01 09:00:00' }],
  [3610, true, 3599.6, 'a.mp3', { state: '1', duration: '01:00:00', durationSecond: '3599', startTime: '2026-03-01 09:00:10' }],
])('a call of %i seconds, recorded: %s, for %d seconds into “%s”', (length, isOn, seconds, path, expected) => {
  const call = { number: '13900001001', start, end: start + length * 1000 }
  expect(callRecordOf(call, { isOn, seconds, path })).toMatchObject({ cpn: '13800000002', ...expected })
})
