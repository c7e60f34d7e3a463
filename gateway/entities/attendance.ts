/*
 * Defines shifts and the requests to make up for a missed punch. A request refers to its shift and
 * to the user who is to approve it, and it starts out as waiting. The fields for the outcome are
 * read-only in the form, so whoever applies does not fill them in. Once approved, a request can no
 * longer be deleted.
 */
import { datetime, define, int, mayRead, picklist, picture, reference, text, textarea } from '../engine/model.ts'

/** Turns of work, and the requests of those who forgot to punch. */
export const attendance = [
  define({
    name: 'AttendanceSchedule',
    label: '班次',
    code: '031',
    id: 'attendanceScheduleId',
    nameField: 'name',
    form: {
      基本信息: [
        text('name', '名称', { req: true }),
        text('startWork', '上班时间', { req: true }),
        text('endWork', '下班时间', { req: true }),
        int('elasticTime', '弹性时间(分钟)'),
        int('radius', '打卡范围(米)'),
        picklist('weekend', '适用', ['0:工作日', '1:周末']),
      ],
    },
    columns: 'name startWork endWork',
    search: 'name',
    rights: mayRead,
    // These shifts are fixed and need nothing from the maker. The weekend values are those
    // declared in the form: 0 for working days, 1 for weekends.
    records: () => [
      { name: '日班 09:00-18:00', startWork: '09:00', endWork: '18:00', elasticTime: '10', radius: '300', weekend: '0' },
      { name: '周末值班 10:00-16:00', startWork: '10:00', endWork: '16:00', elasticTime: '10', radius: '300', weekend: '1' },
    ],
  }),
  define({
    name: 'AttendanceAppeal',
    label: '补卡申请',
    code: '032',
    id: 'attendanceAppealId',
    nameField: 'reason',
    form: {
      申请信息: [
        datetime('mendCardTime', '补卡时间', { req: true }),
        reference('attendanceScheduleId', '补卡班次', 'AttendanceSchedule', { req: true }),
        textarea('reason', '补卡原因', { req: true }),
        picture('picture', '图片'),
        reference('approver', '审批人', 'User', { req: true }),
      ],
      审批信息: [
        picklist('handleResult', '审批结果', ['10:待审批', '1:同意', '-1:驳回'], { readOnly: true, defaultValue: '10' }),
        datetime('handleTime', '审批时间', { readOnly: true, length: 6 }),
        textarea('handleDesc', '审批意见', { readOnly: true }),
      ],
    },
    columns: 'mendCardTime attendanceScheduleId reason handleResult',
    search: 'reason',
    rights: { clerk: { sees: 'own', may: ['create', 'delete'] } },
    // demandDeletable asks this after checking rights and owner, and it binds managers too.
    // Waiting (10) and rejected (-1) requests can still go.
    isKept: ({ handleResult }) => handleResult === '1',
    // The slice takes the second user alone, so with a single user there is no request. The first
    // user approves, which keeps applicant and approver apart. Owner and department are set to the
    // applicant's, because a clerk sees just their own requests.
    records: make => make.rows('User').slice(1, 2).map(({ userId, businessUnitId }) => ({
      mendCardTime: `${make.moment(3, 3)} 09:00`,
      attendanceScheduleId: make.rows('AttendanceSchedule')[0]!.attendanceScheduleId!,
      reason: '早上直接去了客户现场，忘记打卡。',
      approver: make.rows('User')[0]!.userId!,
      handleResult: '10',
      owningUser: userId!,
      owningBusinessUnit: businessUnitId!,
      createdOn: make.moment(2),
    })),
  }),
]
