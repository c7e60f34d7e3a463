import { computed, shallowRef } from 'vue'
import { tell } from '@/core/tell.ts'
import type { onShow } from '@/platform/index.ts'
import { type AttendanceAppeal, getAttendanceAppeal, pendingAppeal } from '@/services/attendance.ts'
import { rq_picklist } from '@/services/metadata.ts'
import { useAnswer } from '@/utils/useAnswer.ts'

/** An application for a punch that is missing, as the pages that show it need it. */
export function openAppeal(id: string, when?: typeof onShow) {
  const appeal = shallowRef<AttendanceAppeal>()
  /** What may come of it. */
  const results = shallowRef<readonly { value: string; label: string }[]>()
  const asked = useAnswer(async () => {
    const [found, names] = await Promise.all([getAttendanceAppeal(id), rq_picklist('AttendanceAppeal', 'handleResult')])
    if (names.success) results.value = (names.data[0]?.values ?? []).filter(({ value }) => value !== pendingAppeal)
    if (found.success) appeal.value = found.data
    const failure = [found, names].find(({ success }) => !success)
    return failure ? tell(failure.msg) : true
  }, when)

  return {
    appeal, results, asked,
    isPending: computed(() => appeal.value?.handleResult === pendingAppeal),
    /** What came of it, in words. */
    result: computed(() => results.value?.find(({ value }) => value === appeal.value?.handleResult)?.label ?? ''),
  }
}
