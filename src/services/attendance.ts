/*
 * Builds the requests for punching in and out, for the figures about it and for appeals against
 * missing punches. Punches and figures share one address, where `action` tells the server what is
 * wanted; schedules and single appeals have addresses of their own, and lists of appeals go
 * through the general record query. No state is kept here: the punch type and the schedule id that
 * one reply gives must be handed on by the caller.
 */
import { advQuery } from './advQuery.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { needed, type Shape, type ShapeOf } from '@/core/request/shape.ts'

/** 0 in, 1 out. */
export type PunchType = 0 | 1

/**
 * Calls that name a reply type pass a shape for it, too; those that name none pass just the query.
 */
const attendance = <T>(query: object, ...shape: ShapeOf<T>) => get<T>('/gw/attendance/attendance', query, ...shape)

export interface PunchView {
  /** Empty on days without work. */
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
  attendance<PunchView>({ action: 'initView', locationLat, locationLng, type }, needed({
    attendanceSchedule: '', error_code: 0, elasticTime: 0, attendancelat: 0, attendancelng: 0, radius: 0,
  }))

/** Answers the kind of the next punch. */
export const req_kq_attendance = () => attendance<{ type: PunchType | string }>({ action: 'getStatus' }, needed())

/**
 * Both positions and both descriptions are sent whatever the type. The photo goes under one key
 * alone: type 1 gives `workOffPhotoPath`, type 0 `workOnPhotoPath`, and without a photo neither
 * key is sent.
 */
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

/** A turn of work; what is missing of it is empty. */
export interface PunchRecord {
  startWorkTime: string
  endWorkTime: string
  workOnPosition: string
  workOffPosition: string
  workOnPhotoPath: string
  workOffPhotoPath: string
}

export const req_tj_attendance = (startTime: string, endTime: string, userId: string) =>
  attendance<{ attendanceList: PunchRecord[] }>({ action: 'statistics', startTime, endTime, userId }, { attendanceList: [] })

interface DayOf { createdOn: string }

/**
 * One shape for all five lists of days in the figures.
 */
const days: Shape<DayOf[]> = [{ createdOn: '' }]

/** Figures, and the days behind them. */
export interface AttendanceFigures {
  /**
   * Figures may come as texts, so convert them before adding up: "2" + 1 would give "21".
   */
  avgWorkHours: number | string
  attendanceNum: number | string
  lateNum: number | string
  earlyNum: number | string
  lackCard: number | string
  absenteeismNum: number | string
  arrAttendance: DayOf[]
  arrLate: DayOf[]
  arrEarly: DayOf[]
  arrLackCard: DayOf[]
  arrAbsenteeism: DayOf[]
}

/**
 * Unlike `req_tj_attendance`, this sends no user id.
 */
export const req_tjgq_attendance = (startTime: string, endTime: string) =>
  attendance<AttendanceFigures>({ action: 'rank', startTime, endTime }, needed({
    arrAttendance: days, arrLate: days, arrEarly: days, arrLackCard: days, arrAbsenteeism: days,
  }))

/**
 * Nothing is added to the query, so the caller has to supply `action`.
 */
export const common_interface = (query: object) => attendance(query)

export interface AttendanceSchedule {
  attendanceScheduleId: string
  name: string
  startWork: string
  endWork: string
}

export const getAttendanceScheduleList = (date: string) =>
  get<AttendanceSchedule[]>('/gw/attendance/getAttendanceScheduleList', { date }, [])

/** Asks for a punch that is missing. */
export interface AppealRequest {
  mendCardTime: string
  attendanceScheduleId: string
  reason: string
  /** Stored paths, joined by "|". */
  picture: string
  approver: string
}

/** The result of an appeal that nobody has decided yet. */
export const pendingAppeal = '10'

/**
 * Members ending in `Label` hold the text to show for the stored value of the same name.
 * `handleResult` is a text, to be compared with `pendingAppeal` as such.
 */
export interface AttendanceAppeal extends AppealRequest {
  attendanceAppealId: string
  attendanceScheduleIdLabel: string
  approverLabel: string
  owningUser: string
  owningUserLabel: string
  createdByLabel: string
  createdOn: string
  handleResult: string
  handleTime: string
  handleDesc: string
}

/**
 * Picks the five members by name because a whole `AttendanceAppeal` fits the parameter as well;
 * its labels and result would otherwise be sent along.
 */
export const saveAttendanceAppeal = (
  { mendCardTime, attendanceScheduleId, reason, picture, approver }: AppealRequest,
) => post('/gw/attendance/saveAttendanceAppeal', { mendCardTime, attendanceScheduleId, reason, picture, approver })

export const getAttendanceAppeal = (id: string) =>
  get<AttendanceAppeal>('/gw/attendance/getAttendanceAppeal', { id }, needed({ createdOn: '', handleTime: '' }))

/**
 * All the filters must hold. No page size is sent, so its length is up to the server.
 */
export const req_advApprovalAppeal = (filters: FilterCondition[], fields: string, page: number) =>
  advQuery({ entity: 'AttendanceAppeal', fields, group: { type: 'AND', filters }, page, isDeleted: 0 })
