/*
 * Describes courses, the invitations to a meeting and the text of the invitation, and makes sample
 * rows for each of them. Invitations point to rows of Account and e__xm, so both must have rows;
 * the groups in entrance.ts are then derived from the invitations. Times count in days back from
 * now, so a negative number lies ahead.
 */
import {
  date, datetime, define, location, mayRead, mobilephone, picklist, picture, reference, text, textarea,
} from '../engine/model.ts'
import { personName } from './customers.ts'

/**
 * The length sets how many course rows are made, and the position also names the cover: a seventh
 * title would point to product/6.svg.
 */
const courses = ['伺服系统选型与调试', '产线数字化改造', '设备预防性维护', '工业视觉入门', '大客户销售实战', '变频器故障诊断']
/**
 * Address and coordinates share one string with $$ between them, longitude first, the form that
 * addressIn builds too.
 */
const hall = '杭州市滨江大道88号会展中心3号厅$$120.211800,30.208500'

/** Courses and meetings, those who are invited to them, and what invitations say. */
export const conference = [
  define({
    name: 'e__xm',
    label: '项目课程',
    code: '210',
    id: 'c__xmId',
    nameField: 'c__xiangmumingcheng',
    form: {
      课程信息: [
        text('c__xiangmumingcheng', '项目名称', { req: true, wide: true }),
        date('c__kaishiriqi', '开始日期', { req: true }),
        reference('c__zhujianglaoshi', '主讲老师', 'User'),
        picture('c__kehutouxiang', '封面'),
        textarea('c__jieshao', '课程介绍'),
      ],
    },
    card: ['c__xiangmumingcheng', 'c__kaishiriqi c__zhujianglaoshi'],
    columns: 'c__xiangmumingcheng c__kaishiriqi c__zhujianglaoshi',
    filters: 'c__xiangmumingcheng c__kaishiriqi c__zhujianglaoshi',
    search: 'c__xiangmumingcheng',
    rights: mayRead,
    // The start dates lie at -20, -8, 4, 16, 28 and 40 days back, so two courses are still to
    // come. Teachers are drawn from the eleventh to the sixteenth user.
    records: make => make.list(courses.length, index => ({
      c__xiangmumingcheng: courses[index]!,
      c__kaishiriqi: make.moment(index * 12 - 20, 3),
      c__zhujianglaoshi: make.one(make.rows('User').slice(10, 16)).userId ?? '',
      c__kehutouxiang: `product/${index}.svg`,
      c__jieshao: `${courses[index]}，小班授课，含上机练习。`,
    })),
  }),
  define({
    name: 'e__yyjl',
    label: '邀约记录',
    code: '211',
    id: 'c__yyjlId',
    nameField: 'c__lianxiren',
    form: {
      邀约信息: [
        text('c__lianxiren', '联系人', { req: true }),
        picklist('c__leixing', '类型', ['贵宾', '客户代表', '媒体']),
        reference('c__guanliankehu', '关联客户', 'Account', { wide: true }),
        mobilephone('c__lianxishouji', '联系手机'),
        text('c__fenpeixiaozu', '分配小组'),
        reference('c__xiangmu', '项目课程', 'e__xm', { wide: true }),
        picture('c__kehutouxiang', '客户头像'),
      ],
      会议信息: [
        text('c__nicanjiahuiyi', '拟参加会议', { wide: true }),
        location('c__huodongyaoyuedizhi', '活动地址'),
        datetime('c__huiyikaishishijian', '会议开始时间'),
        datetime('c__huiyijieshushijian', '会议结束时间'),
      ],
    },
    card: ['c__lianxiren', 'c__guanliankehu', 'c__nicanjiahuiyi', 'c__huiyikaishishijian c__leixing'],
    columns: 'c__lianxiren c__leixing c__guanliankehu c__nicanjiahuiyi c__huiyikaishishijian owningUser',
    filters: 'c__lianxiren c__leixing c__nicanjiahuiyi c__huiyikaishishijian',
    search: 'c__lianxiren c__nicanjiahuiyi',
    rights: { clerk: { sees: 'own', may: ['create', 'update'] } },
    records: make => {
      const accounts = make.rows('Account')
      const held = make.rows('e__xm')
      // Taken once, outside the loop, so that all 40 invitations name the same day, nine days
      // ahead.
      const day = make.moment(-9, 3)
      // Accounts are taken five apart, wrapping round at the end of the list; without accounts the
      // remainder is NaN and the lookup throws. For the course, index % 7 % 3 runs 0, 1, 2, 0, 1,
      // 2, 0, so guests go to the first three courses and most often to the first.
      return make.list(40, index => ({
        c__lianxiren: personName(make),
        c__leixing: make.option(3),
        c__guanliankehu: accounts[index * 5 % accounts.length]!.accountId!,
        c__lianxishouji: make.mobile(),
        c__fenpeixiaozu: String(1 + index % 4),
        c__xiangmu: held[index % 7 % 3]!.c__xmId!,
        c__kehutouxiang: `shop/${index}.svg`,
        c__nicanjiahuiyi: '智能制造客户年会',
        c__huodongyaoyuedizhi: hall,
        c__huiyikaishishijian: `${day} 09:30`,
        c__huiyijieshushijian: `${day} 17:00`,
      }))
    },
  }),
  define({
    name: 'e__yyly',
    label: '邀约文案',
    code: '212',
    id: 'c__yylyId',
    nameField: 'c__biaoti',
    form: { 文案: [text('c__biaoti', '标题', { req: true, wide: true }), textarea('c__neirong', '内容'), picture('c__tupian', '配图')] },
    card: ['c__biaoti', 'c__neirong'],
    columns: 'c__biaoti c__neirong createdOn',
    search: 'c__biaoti',
    rights: mayRead,
    records: () => [{
      c__biaoti: '智能制造客户年会邀请函',
      c__neirong: '诚邀您莅临智能制造客户年会，与行业同仁交流产线升级经验，现场可体验新品并领取资料。',
      c__tupian: 'product/1.svg|product/2.svg',
    }],
  }),
]
