/** Where phones keep the recordings of calls, by brand. */
const folders: Record<string, string> = {
  XIAOMI: 'MIUI/sound_recorder/call_rec/',
  HUAWEI: 'Sounds/CallRecord/',
  CMDC: 'Sounds/CallRecord/',
  OPPO: 'Music/Recordings/Call Recordings/',
}

export const recordingFolder = (brand: string) => `/storage/emulated/0/${folders[brand] ?? ''}`

/** The latest recording by the time in its name; none when no name has one. */
export function newestRecording<File extends { name: string }>(files: readonly File[], brand: string) {
  const stamped = files.flatMap(file => {
    const stamp = stampOf(file.name, brand)
    return stamp ? [{ file, stamp }] : []
  })
  return stamped.reduce<typeof stamped[number] | undefined>(
    (newest, each) => newest && Number(newest.stamp) >= Number(each.stamp) ? newest : each, undefined,
  )
}

function stampOf(name: string, brand: string): string | undefined {
  if (['XIAOMI', 'HUAWEI', 'CMDC'].includes(brand)) return name.match(/_(\d+)(\.[^_]*)?$/)?.[1]
  // These phones write the year with two digits.
  const time = name.match(/-\d\d(\d+)(\.[^-]*)?$/)?.[1]
  return time && `${new Date().getFullYear()}${time}`
}
