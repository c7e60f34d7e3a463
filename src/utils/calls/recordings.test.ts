import { expect, test } from 'vitest'
import { newestRecording, recordingFolder } from './recordings.ts'

test.each([
  ['XIAOMI', ['王磊(13800000001)_20260301101500.mp3', '陈静_20260302090000.mp3', 'notes_today.mp3'], '20260302090000'],
  ['OPPO', ['李明-2603011015.mp3', '李明-2603011620.mp3'], '202603011620'],
  ['OPPO', ['李明-2512311620.mp3', '李明-2601020900.mp3'], '202601020900'],
  ['HUAWEI', ['notes.txt', '.nomedia'], undefined],
])('finds the newest recording of %s by its name', (brand, names, stamp) => {
  expect(newestRecording(names.map(name => ({ name })), brand)?.stamp).toBe(stamp)
})

test.each([
  ['HUAWEI', true, '/storage/emulated/0/Sounds/CallRecord/'],
  ['HUAWEI', false, '../../../../../../Sounds/CallRecord/'],
  ['OPPO', true, '../../../../../../Music/Recordings/Call Recordings/'],
  ['VIVO', false, ''],
])('looks for the recordings of %s, on HarmonyOS: %s', (brand, isHarmony, folder) => {
  expect(recordingFolder(brand, isHarmony)).toBe(folder)
})
