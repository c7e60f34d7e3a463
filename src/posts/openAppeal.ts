import { computed, ref, shallowRef } from 'vue'
import { tell } from '@/core/tell.ts'
import { type AttendanceAppeal, getAttendanceAppeal, pendingAppeal } from '@/services/attendance.ts'
import { rq_picklist } from '@/services/metadata.ts'

/** An application for a punch that is missing, as the pages that show it need it. */
export function openAppeal(id: string) {
  const appeal = shallowRef<AttendanceAppeal>()
  /** What may come of it. */
  const results = shallowRef<readonly { value: string; label: string }[]>()
  const failed = ref(false)

  async function load() {
    failed.value = false
    const [found, names] = await Promise.all([getAttendanceAppeal(id), rq_picklist('AttendanceAppeal', 'handleResult')])
    if (names.success) results.value = (names.data[0]?.values ?? []).filter(({ value }) => value !== pendingAppeal)
    if (found.success) appeal.value = found.data
    const failure = [found, names].find(({ success }) => !success)
    if (failure) tell(failure.msg)
    failed.value = !!failure
  }

  return {
    appeal, results, failed, load,
    isPending: computed(() => appeal.value?.handleResult === pendingAppeal),
    /** What came of it, in words. */
    result: computed(() => results.value?.find(({ value }) => value === appeal.value?.handleResult)?.label ?? ''),
  }
}
