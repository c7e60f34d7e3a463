import { expect, test } from 'vitest'
import { newestRecording } from './recordings.ts'

const year = new Date().getFullYear()

test.each([
  ['XIAOMI', ['王磊(13800000001)_20260301101500.mp3', '陈静_20260302090000.mp3', 'notes_today.mp3'], '20260302090000'],
  ['OPPO', ['李明-2603011015.mp3', '李明-2603011620.mp3'], `${year}03011620`],
  ['HUAWEI', ['notes.txt', '.nomedia'], undefined],
])('finds the newest recording of %s by its name', (brand, names, stamp) => {
  expect(newestRecording(names.map(name => ({ name })), brand)?.stamp).toBe(stamp)
})
