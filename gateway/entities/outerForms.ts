/*
 * Defines two entities: sign-ups, which come with four sample rows, and the list of outer forms,
 * whose rows are mapped from the organisation's own `outerForms` array. Sign-ups point to courses
 * in `e__xm`, so those rows must be available before the sign-ups can be written.
 */
import { date, datetime, define, mayRead, mobilephone, money, picklist, reference, text, textarea } from '../engine/model.ts'
import { outerForms } from '../organisation/outerForms.ts'

/** What people outside the company fill in by themselves, and the forms that they get to see. */
export const outerFormEntities = [
  define({
    name: 'e__bm',
    label: '报名',
    code: '268',
    id: 'c__bmId',
    nameField: 'c__xingming',
    form: {
      报名信息: [
        text('c__xingming', '姓名', { req: true }),
        mobilephone('c__shouji', '手机', { req: true }),
        picklist('c__leixing', '报名类型', ['个人', '企业']),
        text('c__gongsi', '公司名称'),
        reference('c__kecheng', '课程', 'e__xm', { wide: true }),
        date('c__riqi', '参加日期'),
        money('c__feiyong', '费用', { readOnly: true }),
        picklist('c__zhifuzhuangtai', '支付状态', ['未支付', '已支付'], { readOnly: true, defaultValue: '1' }),
        datetime('c__qiandaoshijian', '签到时间'),
      ],
      反馈: [picklist('c__manyidu', '满意度', ['很满意', '满意', '一般', '不满意']), textarea('c__yijian', '意见')],
    },
    card: ['c__xingming', 'c__kecheng', 'c__shouji', 'c__leixing c__zhifuzhuangtai'],
    columns: 'c__xingming c__shouji c__leixing c__kecheng c__zhifuzhuangtai createdOn',
    filters: 'c__xingming c__leixing c__kecheng c__zhifuzhuangtai createdOn',
    search: 'c__xingming c__shouji',
    setting: { isUseShare: true },
    // Picklist values are codes by position from 1, so even rows become '1' (个人) without a company
    // and odd ones '2' (企业) with one. Row 2 alone is unpaid. Row 3 returns to the first course
    // because of `index % 3`; with fewer than three courses the lookup of `c__xmId` would throw.
    records: make => {
      const courses = make.rows('e__xm')
      return ['宋立新', '唐晓燕', '郭俊杰', '许文静'].map((name, index) => ({
        c__xingming: name,
        c__shouji: make.mobile(),
        c__leixing: index % 2 ? '2' : '1',
        c__gongsi: index % 2 ? '宁波海天机电有限公司' : '',
        c__kecheng: courses[index % 3]!.c__xmId!,
        c__riqi: make.moment(index - 9, 3),
        c__feiyong: '199.00',
        c__zhifuzhuangtai: index === 2 ? '1' : '2',
      }))
    },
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
    // Ignores the maker, so the rows depend on the array alone. `id` and `entity` are renamed to
    // the field names `outerformId` and `entityName`.
    records: () => outerForms.map(({ id, name, entity, formtype, layouttype, operationtype }) =>
      ({ outerformId: id, name, entityName: entity, formtype, layouttype, operationtype })),
  }),
]
