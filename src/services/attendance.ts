import { advQuery } from './advQuery.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'

/** 0 in, 1 out. */
export type PunchType = 0 | 1

const attendance = <T>(query: object) => get<T>('/gw/attendance/attendance', query)

export interface PunchView {
  attendanceSchedule: string
  /** 0 in order, 1 `error` is shown, 2 outside the place of work. */
  error_code: 0 | 1 | 2
  error?: string
  startWork: string
  endWork: string
  elasticTime: number
  attendancelat: number
  attendancelng: number
  radius: number
}

export const req_cs_attendance = (locationLat: number | string, locationLng: number | string, type: PunchType) =>
  attendance<PunchView>({ action: 'initView', locationLat, locationLng, type })

/** Answers the kind of the next punch. */
export const req_kq_attendance = () => attendance<{ type: PunchType | string }>({ action: 'getStatus' })

export const req_attendance = (
  attendanceScheduleId: string, type: PunchType, onPosition: string, onLngLat: string, workOnDesc: string,
  offPosition: string, offLngLat: string, workOffDesc: string, photo?: string,
) =>
  attendance({
    action: 'attendance',
    attendanceScheduleId,
    type,
    onPosition,
    onLngLat,
    workOnDesc,
    offPosition,
    offLngLat,
    workOffDesc,
    ...(photo && { [type === 1 ? 'workOffPhotoPath' : 'workOnPhotoPath']: photo }),
  })

export interface PunchRecord {
  startWorkTime: string
  endWorkTime: string
  workOnPosition: string
  workOffPosition: string
  workOnPhotoPath: string
  workOffPhotoPath: string
}

export const req_tj_attendance = (startTime: string, endTime: string, userId: string) =>
  attendance<{ attendanceList: PunchRecord[] }>({ action: 'statistics', startTime, endTime, userId })

export const req_tjgq_attendance = (startTime: string, endTime: string) =>
  attendance({ action: 'rank', startTime, endTime })

export const common_interface = (query: object) => attendance(query)

export const getAttendanceScheduleList = (date: string) =>
  get<object[]>('/gw/attendance/getAttendanceScheduleList', { date })

export interface AttendanceAppeal {
  mendCardTime: string
  attendanceScheduleId: string
  reason: string
  picture: string
  approver: string
}

export const saveAttendanceAppeal = (
  { mendCardTime, attendanceScheduleId, reason, picture, approver }: AttendanceAppeal,
) => post('/gw/attendance/saveAttendanceAppeal', { mendCardTime, attendanceScheduleId, reason, picture, approver })

export const getAttendanceAppeal = (id: string) =>
  get<AttendanceAppeal>('/gw/attendance/getAttendanceAppeal', { id })

export const req_advApprovalAppeal = (filters: FilterCondition[], fields: string, page: number) =>
  advQuery({ entity: 'AttendanceAppeal', fields, group: { type: 'AND', filters }, page, isDeleted: 0 })
