import { attachment, datetime, define, int, picklist, reference, text } from '../engine/model.ts'

/** The calls that salespeople made from the client. */
export const calls = [
  define({
    name: 'CallRecord',
    label: '通话记录',
    code: '033',
    id: 'callRecordId',
    nameField: 'cdpn',
    form: {
      通话信息: [
        text('cdpn', '被叫号码', { req: true }),
        reference('accountId', '客户', 'Account'),
        text('cpn', '主叫号码'),
        picklist('state', '通话状态', ['0:未接通', '1:已接通']),
        datetime('startTime', '开始时间', { length: 6 }),
        datetime('endTime', '结束时间', { length: 6 }),
        text('duration', '通话时长'),
        int('durationSecond', '时长(秒)'),
        attachment('recording', '录音'),
        picklist('type', '通话类型', ['1:呼出', '2:呼入']),
        picklist('routeType', '线路', ['0:手机', '1:呼叫中心']),
      ],
    },
    card: ['cdpn', 'state duration', 'startTime owningUser', 'recording'],
    columns: 'cdpn accountId state duration startTime owningUser',
    filters: 'cdpn accountId state startTime',
    search: 'cdpn',
    isDated: true,
    rights: { clerk: { sees: 'own', may: ['create'] } },
  }),
]
