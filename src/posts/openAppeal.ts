import { computed, shallowRef } from 'vue'
import { failure } from '@/core/request/types.ts'
import type { onShow } from '@/platform/index.ts'
import { type AttendanceAppeal, getAttendanceAppeal, pendingAppeal } from '@/services/attendance.ts'
import { rq_picklist } from '@/services/metadata.ts'
import { useAnswer } from '@/utils/useAnswer.ts'

/** An application for a punch that is missing, as the pages that show it need it. */
export function openAppeal(id: string, when?: typeof onShow) {
  /** What may come of it; known with the first answer. */
  const results = shallowRef<readonly { value: string; label: string }[]>()
  const appeal = useAnswer(async () => {
    const [found, names] = await Promise.all([getAttendanceAppeal(id), rq_picklist('AttendanceAppeal', 'handleResult')])
    if (names.success) results.value = (names.data[0]?.values ?? []).filter(({ value }) => value !== pendingAppeal)
    return results.value ? found : failure<AttendanceAppeal>(names.reason!, names.msg)
  }, when)

  return {
    appeal, results,
    isPending: computed(() => appeal.answer?.handleResult === pendingAppeal),
    /** What came of it, in words. */
    result: computed(() => results.value?.find(({ value }) => value === appeal.answer?.handleResult)?.label ?? ''),
  }
}
