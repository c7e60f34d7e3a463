const folders: Record<string, string> = {
  XIAOMI: 'MIUI/sound_recorder/call_rec/',
  HUAWEI: 'Sounds/CallRecord/',
  CMDC: 'Sounds/CallRecord/',
  OPPO: 'Music/Recordings/Call Recordings/',
}

/** HarmonyOS wants the whole path; other phones start from the client's own folder. */
export function recordingFolder(brand: string, isHarmony = false): string {
  const folder = folders[brand]
  return folder ? `${isHarmony && brand === 'HUAWEI' ? '/storage/emulated/0/' : '../../../../../../'}${folder}` : ''
}

/** By the time in the files' names. */
export function newestRecording<File extends { name: string }>(files: readonly File[], brand: string) {
  const stamped = files.flatMap(file => {
    const stamp = stampOf(file.name, brand)
    return stamp ? [{ file, stamp }] : []
  })
  return stamped.reduce<typeof stamped[number] | undefined>(
    (newest, each) => newest && Number(newest.stamp) >= Number(each.stamp) ? newest : each, undefined,
  )
}

const isExact = (brand: string) => ['XIAOMI', 'HUAWEI', 'CMDC'].includes(brand)

function stampOf(name: string, brand: string): string | undefined {
  if (isExact(brand)) return name.match(/_(\d+)(\.[^_]*)?$/)?.[1]
  // These phones write the year with two digits, and no seconds.
  const time = name.match(/-(\d{3,})(\.[^-]*)?$/)?.[1]
  return time && `20${time}`
}

/** A moment ("2026-03-01 10:15:00") as recordings are stamped with it. */
export const stampAt = (moment: string, brand: string) => moment.replace(/\D/g, '').slice(0, isExact(brand) ? 14 : 12)
