/*
 * Declares the visit record and generates 260 of them from the accounts and users. Each visit
 * borrows name, address, phone, owner and business unit from one account, so a visit and its
 * customer agree. The two rules form a pair over c__baifangfangshi: value '1' shows place and
 * photo, every other value hides them. Visits to accounts outside a pool also get the approval
 * fields that submitted makes from the first of the visitFlows.
 */
import {
  applyUser, area, attachment, autonumber, barcode, date, datetime, decimal, define, docComponent, email, int, location,
  mobilephone, money, multi, percent, period, phone, picklist, picture, reference, referencelist, text, textarea, time, url,
} from '../engine/model.ts'
import { submitted, visitFlows } from './flows.ts'
import { productClasses } from './trees.ts'

/** Of so many of the newest, those that were handed in wait for approval. */
const waiting = 24

/**
 * Used both as the options of c__baifangmudi and as the source of generated purposes, so the two
 * cannot drift apart. Generated visits store these texts themselves, joined by commas, so a topic
 * must not contain a comma.
 */
const topics = ['产品演示', '商务谈判', '售后回访', '催收回款', '需求调研']

/** The visit record has a field of every type. */
export const visits = [
  define({
    name: 'e__bfjl',
    label: '拜访记录',
    code: '204',
    id: 'c__bfjlId',
    nameField: 'c__zhuti',
    form: {
      拜访信息: [
        text('c__zhuti', '拜访主题', { req: true }),
        autonumber('c__bianhao', '拜访编号', 'BF'),
        reference('c__kehu', '拜访客户', 'Account', { req: true }),
        referencelist('c__tongxingren', '同行人员', 'User'),
        applyUser('c__shenqingren', '申请人'),
        picklist('c__baifangfangshi', '拜访方式', ['上门拜访', '电话拜访', '视频会议'], { req: true, defaultValue: '1' }),
        multi('c__baifangmudi', '拜访目的', topics),
        datetime('c__baifangshijian', '拜访时间', { req: true, defaultValue: '$NOW$' }),
        date('c__xiacibaifang', '下次拜访日期'),
        location('c__baifangdidian', '拜访地点', { autoLocation: true }),
        area('c__baifangdiqu', '拜访地区'),
      ],
      拜访结果: [
        textarea('c__jieguo', '结果说明'),
        percent('c__chengjiaokeneng', '成交可能'),
        money('c__yujijine', '预计金额'),
        money('c__yuqishouru', '预期收入', { compute: true, express: '={c__yujijine}*{c__chengjiaokeneng}/100' }),
        money('c__yujiticheng', '预计提成', { compute: true, express: '={c__yuqishouru}*0.03' }),
        int('c__canyurenshu', '参与人数'),
        decimal('c__shichang', '时长(小时)'),
        barcode('c__yangpintiaoma', '样品条码'),
        docComponent('c__jiyao', '会议纪要', {
          allowUploadPicture: true, allowUploadAttachment: true, allowSelectLabels: true,
        }),
      ],
      对方联系方式: [
        mobilephone('c__shouji', '手机'),
        phone('c__dianhua', '电话'),
        url('c__lianjie', '资料链接'),
      ],
      现场资料: [picture('c__xianchangzhaopian', '现场照片'), attachment('c__fujian', '附件')],
      跟进安排: [
        picklist('c__yixiang', '成单意向', ['高', '中', '低']),
        picklist('c__taidu', '客户态度', ['积极', '一般', '冷淡']),
        multi('c__xiedaiziliao', '携带资料', ['样品', '报价单', '产品手册']),
        reference('c__guanzhufenlei', '关注产品分类', 'Subject', { subjectType: productClasses }),
        reference('c__genjinren', '跟进人', 'User'),
        reference('c__xiezhubumen', '协助部门', 'BusinessUnit'),
        email('c__youxiang', '客户邮箱'),
        text('c__gongshangmingcheng', '工商名称'),
        picture('c__kehuqianming', '客户签名'),
      ],
    },
    // Only drawn forms have controls for them.
    unseen: [time('c__daofangshike', '到访时刻'), period('c__chuchaiqijian', '出差期间')],
    card: [
      'c__zhuti',
      'c__kehu',
      'c__baifangfangshi c__baifangshijian',
      'c__xianchangzhaopian',
      'c__yujijine owningUser',
    ],
    columns: 'c__zhuti c__kehu c__baifangfangshi c__baifangshijian c__chengjiaokeneng c__yujijine c__tongxingren'
      + ' owningUser',
    filters: 'c__zhuti c__bianhao c__kehu c__tongxingren c__baifangfangshi c__baifangmudi c__baifangshijian c__yujijine'
      + ' c__canyurenshu c__shouji c__jiyao',
    search: 'c__zhuti c__kehu',
    totals: 'c__yujijine',
    categories: [
      { name: '本周拜访', filters: [['c__baifangshijian', '=', '$THIS_WEEK$']] },
      { name: '上门拜访', filters: [['c__baifangfangshi', '=', '1']] },
    ],
    choices: { c__kehu: { fills: { c__dianhua: 'phone' } } },
    rules: [
      { type: 1, when: [['c__baifangfangshi', '=', '1']], show: 'c__baifangdidian c__xianchangzhaopian' },
      { type: 1, when: [['c__baifangfangshi', '<>', '1']], hide: 'c__baifangdidian c__xianchangzhaopian' },
    ],
    flows: visitFlows,
    batchApproval: true,
    rights: { clerk: { sees: 'own', may: ['create', 'update', 'delete'] } },
    records: make => {
      const accounts = make.rows('Account')
      // Companions are drawn from at most ten users, those at positions 2 to 11; the first two are
      // left out.
      const colleagues = make.rows('User').slice(2, 12)
      return make.list(260, index => {
        // Steps through the accounts by threes and wraps round: with 100 accounts, visits 0, 1 and
        // 2 go to accounts 0, 3 and 6, and visit 34 goes to account 2. If the number of accounts
        // can be divided by three, the walk keeps returning to the same third of them. There must
        // be at least one account, as the remainder by zero finds none.
        const account = accounts[index * 3 % accounts.length]!
        // Drawn once and kept, because title, purposes, minutes and attachment name all have to
        // speak of the same topic. The purposes put it first and filter it out of the extra draw,
        // so it is not listed twice.
        const topic = make.one(topics)
        // Must be text that begins with a ten-character date and ends at the minutes: the number
        // cuts out the date, and createdOn appends the seconds. The next visit uses the same
        // offset less 20, so visit 10 has offsets 7 and -13.
        const time = make.moment(index * 0.7, 5)
        // The approval state goes by index: 0 to 23 get '0', and after that every ninth gets '-1'
        // and the others '1', so visit 27 has '-1' and visit 28 has '1'. For a customer in a pool
        // the spread receives false, which adds no fields. The second photo is numbered 500 higher
        // than the first, beyond the last index of 259, so no two visits share a picture name.
        return {
          c__zhuti: `${account.shortName}${topic}`,
          c__bianhao: `BF${time.slice(0, 10).replaceAll('-', '')}${make.digits(3)}`,
          c__kehu: account.accountId!,
          c__tongxingren: make.some(colleagues, 0.15).map(colleague => colleague.userId).join(','),
          c__shenqingren: account.owningUser!,
          c__baifangfangshi: make.option(3),
          c__baifangmudi: [topic, ...make.some(topics, 0.2).filter(other => other !== topic)].join(','),
          c__baifangshijian: time,
          c__xiacibaifang: make.moment(index * 0.7 - 20, 3),
          c__baifangdidian: account.c__dizhi!,
          c__jieguo: make.one(['客户认可方案，等待报价', '需要补充样品测试', '价格仍有分歧，下周再谈', '已约定签约时间']),
          c__chengjiaokeneng: String(make.between(1, 10) * 10),
          c__yujijine: make.amount(50, 3000),
          c__canyurenshu: String(make.between(1, 6)),
          c__shichang: String(make.between(1, 8) / 2),
          c__yangpintiaoma: `YP${make.digits(8)}`,
          c__jiyao: JSON.stringify({
            docComponentId: `doc-${index}`,
            content: `就${topic}与客户沟通，双方确认了时间表。`,
            tags: '重要',
            pictures: { g_fieldValue: '' },
            files: { g_fieldValue: '' },
          }),
          c__shouji: make.mobile(),
          c__dianhua: account.phone!,
          c__lianjie: '',
          c__xianchangzhaopian: make.chance(0.7) ? `shop/${index}.svg|shop/${index + 500}.svg` : '',
          c__fujian: make.chance(0.3) ? `document/${account.shortName}${topic}纪要.txt` : '',
          createdOn: `${time}:00`,
          // Nobody looks after a customer in a pool, and so nobody hands its visits in.
          ...!account.owningHighSea && submitted(make.oid, visitFlows[0]!, account.owningUser!, index < waiting ? '0' : index % 9 ? '1' : '-1'),
          owningUser: account.owningUser!,
          owningBusinessUnit: account.owningBusinessUnit!,
        }
      })
    },
  }),
]
