import { define, reference, text } from '../engine/model.ts'

/** What codes lead to that people scan at the entrance of a meeting: groups of guests, and their sign-ins. */
export const entrance = [
  define({
    name: 'e__qd',
    label: '会议小组',
    code: '213',
    id: 'c__qdId',
    nameField: 'c__xingming',
    form: { 小组信息: [text('c__xingming', '小组名称', { req: true }), reference('c__guanlianyaoyuejilu', '关联邀约记录', 'e__yyjl')] },
    columns: 'c__xingming c__guanlianyaoyuejilu',
    search: 'c__xingming',
    // The newest guests have no group yet.
    records: make => make.rows('e__yyjl').slice(5).map(({ c__yyjlId = '', c__fenpeixiaozu = '' }) =>
      ({ c__xingming: `第${c__fenpeixiaozu}组`, c__guanlianyaoyuejilu: c__yyjlId })),
  }),
  define({
    name: 'e__qdmk',
    label: '会议签到',
    code: '214',
    id: 'c__qdmkId',
    nameField: 'c__yaoyue',
    form: { 签到信息: [reference('c__yaoyue', '邀约记录', 'e__yyjl', { req: true }), reference('c__zuyuan', '会议小组', 'e__qd')] },
    columns: 'c__yaoyue c__zuyuan createdOn',
    search: 'c__yaoyue',
    rights: { clerk: { sees: 'all', may: ['create'] } },
  }),
]
