import { define, mayRead, reference, text } from '../engine/model.ts'

/** What codes lead to that people scan at the entrance of a meeting: groups of guests, their sign-ins, and web forms. */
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
  define({
    name: 'OuterForm',
    label: '外部表单',
    code: '110',
    id: 'outerformId',
    nameField: 'name',
    form: {
      表单信息: [
        text('name', '表单名称', { req: true }), text('entityName', '模块'), text('formtype', '表单类型'),
        text('layouttype', '布局类型'), text('operationtype', '操作类型'),
      ],
    },
    columns: 'name entityName',
    search: 'name',
    rights: mayRead,
    records: () => [{
      outerformId: '110-00000000-0000-0000-0000-000000000001',
      name: '课程签到',
      entityName: 'e__xm',
      formtype: 'share',
      layouttype: 'mobile',
      operationtype: 'view',
    }],
  }),
]
