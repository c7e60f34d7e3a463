import { defineStore } from 'pinia'
import { useDays } from './days.ts'
import { usePeriods } from './periods.ts'
import { usePunches } from './punches.ts'

/** The user's attendance: the next punch, the punches of each day, and how weeks and months went. */
export const useAttendance = defineStore('attendance/attendance', () => ({ ...usePunches(), ...useDays(), ...usePeriods() }))
