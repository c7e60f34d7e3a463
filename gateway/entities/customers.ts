/*
 * Describes companies and the people who work there, and makes sample rows for both. Companies
 * come first, built from areas, price lists and users; contacts then read the finished companies
 * and copy their address and owner. Choices are stored as one-based numbers in text, so the order
 * of a list of options decides what a stored value means. Conference rows borrow their names from
 * here.
 */
import {
  autonumber, datetime, define, int, location, mobilephone, money, multi, phone, picklist, picture, reference, text,
  textarea, url,
} from '../engine/model.ts'
import type { Maker } from '../engine/maker.ts'
import type { Values } from '../engine/values.ts'
import { idOf } from '../organisation/people.ts'
import { cities, type City, cityNames, streets } from '../organisation/places.ts'

const first = '恒宏锦瑞鼎嘉泰盛启明华安博雅卓远汇丰金蓝海天云晨东南新佳润正凯德信诚达通源景兴隆立森茂润百川青禾'
const second = '达泰润丰源科创诚信杰瑞飞腾翔宇峰凌悦和顺康利成辉隆昌业鑫航骏扬越升德胜明朗'
/**
 * Serves both as the options of the trade field and as a word in company names. A row with trade 3
 * stores '3' and has the third entry, 自动化设备, in its name, so the two stay in step.
 */
const trades = ['科技', '机电', '自动化设备', '精密制造', '新能源', '环保工程', '包装', '五金', '商贸', '电子', '物流', '食品']
/**
 * Rows store these as text joined by commas, not as numbers, so a label must not contain a comma
 * itself.
 */
const labels = ['老客户', '价格敏感', '有竞品', '可转介绍', '账期长', '战略合作']

const surnames = '王李张刘陈杨黄赵周吴徐孙朱马胡郭林何高罗'
const givenNames = ['建国', '丽华', '海涛', '雪梅', '志远', '晓燕', '俊杰', '秀英', '文静', '立新', '子涵', '国强', '思琪', '永康']

export const personName = (make: Maker) => make.one([...surnames]) + make.one(givenNames)

function addressIn(make: Maker, city: City): string {
  // For a draw between 0 and 1 this shifts each coordinate by at most 0.04 degrees from the city's
  // own. With 120.2 and a draw of 0.25 the result is 120.180000. The pair in cities must have the
  // longitude first.
  const [longitude, latitude] = cities[city].map(degree => (degree + make.number() * 0.08 - 0.04).toFixed(6))
  return `${city}市${make.one(streets)}${make.between(1, 980)}号$$${longitude},${latitude}`
}

/**
 * The two rules on accounts are a pair: stage 5, a lost customer, requires labels and hides the
 * credit limit, and the second rule takes both back for any other stage. Change one and the other
 * must follow, or a form stays as it was when the stage changes back. The numbers in rules and
 * categories are positions in the lists of options, so inserting an option shifts them.
 */
export const customers = [
  define({
    name: 'Account',
    label: '客户',
    code: '001',
    id: 'accountId',
    nameField: 'accountName',
    form: {
      基本信息: [
        text('accountName', '客户名称', { req: true }),
        phone('phone', '公司电话'),
        text('shortName', '客户简称'),
        picture('c__menmianzhao', '门面照片'),
        picklist('c__kehujibie', '客户级别', ['重点客户', '普通客户', '小型客户'], { req: true, defaultValue: '2' }),
        picklist('c__genjinjieduan', '跟进阶段', ['初步接触', '需求确认', '方案报价', '已成交', '已流失']),
        picklist('c__suoshuhangye', '所属行业', trades),
        multi('c__biaoqian', '客户标签', labels),
        reference('parentAccountId', '上级客户', 'Account', { wide: true }),
        reference('c__jiagebiao', '价格表', 'e__jgb'),
        reference('owningHighSea', '所属公海', 'HighSea', { readOnly: true }),
        autonumber('c__kehubianhao', '客户编号', 'KH'),
      ],
      联系方式: [
        text('c__xingming', '联系人'),
        mobilephone('c__shouji', '联系人手机'),
        reference('c__diqu', '所在地区', 'Area', { wide: true }),
        location('c__dizhi', '公司地址'),
        url('c__wangzhi', '公司网址'),
      ],
      经营情况: [
        int('c__yuangongshu', '员工人数'),
        money('c__leijichengjiao', '累计成交额', { clerk: 'reads' }),
        money('c__xinyongedu', '信用额度', { clerk: 'nothing' }),
        datetime('c__xiacigenjin', '下次跟进时间'),
        picklist('trackProgress', '跟进进度', ['初步接触', '需求确认', '方案报价', '合同签订', '售后服务']),
        textarea('c__xuqiu', '客户需求'),
        textarea('description', '备注'),
      ],
    },
    card: [
      'accountName',
      'c__menmianzhao',
      'c__kehujibie c__genjinjieduan',
      'c__leijichengjiao owningUser',
      'c__biaoqian',
      'c__dizhi',
    ],
    columns: 'accountName c__kehujibie c__genjinjieduan c__suoshuhangye phone c__leijichengjiao c__xinyongedu'
      + ' owningUser createdOn',
    filters: 'accountName c__kehujibie c__genjinjieduan c__suoshuhangye c__biaoqian phone owningUser c__leijichengjiao'
      + ' c__yuangongshu createdOn c__xiacigenjin',
    search: 'accountName phone',
    totals: 'c__leijichengjiao',
    unseen: [text('applyStatus', '申领状态', { readOnly: true })],
    rules: [
      { type: 1, when: [['c__genjinjieduan', '=', '5']], require: 'c__biaoqian', hide: 'c__xinyongedu' },
      { type: 1, when: [['c__genjinjieduan', '<>', '5']], unRequire: 'c__biaoqian', show: 'c__xinyongedu' },
    ],
    categories: [
      { name: '重点客户', filters: [['c__kehujibie', '=', '1']] },
      { name: '我负责的', filters: [['owningUser', '=', '$ME$']] },
      { name: '本月新增', filters: [['createdOn', '=', '$THIS_MONTH$']] },
      { name: '待跟进', filters: [['c__xiacigenjin', '=', '$THIS_WEEK$']] },
      { name: '已成交', filters: [['c__genjinjieduan', '=', '4']] },
    ],
    rights: { clerk: { sees: 'own', may: ['create', 'update', 'share'] } },
    setting: { isUseShare: true },
    followUps: true,
    records: makeAccounts,
  }),
  define({
    name: 'Contact',
    label: '联系人',
    code: '003',
    id: 'contactId',
    nameField: 'contactName',
    form: {
      基本信息: [
        text('contactName', '姓名', { req: true }),
        reference('accountId', '所属客户', 'Account', { req: true }),
        text('jobTitle', '职务'),
        picklist('c__juese', '角色', ['决策人', '采购', '技术', '财务']),
        mobilephone('mobilePhone', '手机'),
        text('wechat', '微信'),
        text('address', '地址'),
        textarea('description', '备注'),
      ],
    },
    card: ['contactName', 'accountId', 'jobTitle c__juese', 'mobilePhone owningUser'],
    columns: 'contactName accountId jobTitle c__juese mobilePhone wechat createdOn',
    filters: 'contactName accountId c__juese mobilePhone createdOn',
    search: 'contactName mobilePhone',
    categories: [{ name: '决策人', filters: [['c__juese', '=', '1']] }],
    followUps: true,
    rights: { clerk: { sees: 'own', may: ['create', 'update'] } },
    records: make => {
      const accounts = make.rows('Account')
      return make.list(1200, index => {
        // Dividing by 1.5 gives companies two contacts and one contact in turn: indexes 0 to 5
        // lead to companies 0, 0, 1, 2, 2, 3. The 1200 contacts thus cover the first 800
        // companies.
        const account = accounts[Math.floor(index / 1.5) % accounts.length]!
        return {
          contactName: personName(make),
          accountId: account.accountId!,
          jobTitle: make.one(['总经理', '采购经理', '技术主管', '财务主管', '行政专员']),
          c__juese: make.option(4),
          mobilePhone: make.mobile(),
          wechat: `wx${make.digits(6)}`,
          address: account.c__dizhi!.split('$$')[0]!,
          description: '',
          owningUser: account.owningUser!,
          owningBusinessUnit: account.owningBusinessUnit!,
        }
      })
    },
  }),
]

/** The first company of every thirty is the parent of the next three. */
function makeAccounts(make: Maker): Values[] {
  // Each city needs an area named after it with 市 at the end, and there must be at least three
  // price lists, because trade % 3 picks one; otherwise a lookup below throws.
  const [areas, priceLists, staff] = [make.rows('Area'), make.rows('e__jgb'), make.rows('User')]
  // Kept between the calls of the callback, so the rows must be made in rising order of index.
  let parent: Values = {}
  return make.list(3000, index => {
    const place = index % 30
    const belongs = place > 0 && place < 4
    const city = make.one(cityNames)
    const ownName = make.one([...first]) + make.one([...second])
    // A daughter takes the short name of its parent but draws its own city and trade. Row 31 has
    // place 1 and refers to row 30.
    const shortName = belongs ? parent.shortName! : ownName
    const trade = make.between(1, trades.length)
    // Decides stage and turnover together: a closed deal gets stage 4 and an amount, any other
    // company gets 0.00 and a stage from a list that leaves 4 out.
    const closed = make.chance(0.35)
    // Ids and customer numbers count down, from KH03000 in row 0 to KH00001 in row 2999. The id is
    // set here because daughters need that of their parent. Mobile numbers step by 7919, so row 1
    // has 13910007920 and no two are alike; every ninth row has none.
    const account: Values = {
      accountId: idOf('001', make.oid, 2999 - index),
      accountName: `${city}${shortName}${place ? trades[trade - 1] : '集团'}有限公司`,
      shortName,
      parentAccountId: belongs ? parent.accountId! : '',
      c__kehubianhao: `KH${String(3000 - index).padStart(5, '0')}`,
      c__menmianzhao: make.chance(0.8) ? `shop/${index}.svg` : '',
      c__kehujibie: make.one(['1', '2', '2', '2', '3', '3']),
      c__genjinjieduan: closed ? '4' : make.one(['1', '1', '2', '2', '3', '5']),
      c__suoshuhangye: String(trade),
      c__jiagebiao: priceLists[trade % 3]!.c__jgbId!,
      c__biaoqian: make.some(labels, 0.25).join(','),
      phone: `0571-8${make.digits(7)}`,
      c__xingming: surnames[index % surnames.length]! + givenNames[index % givenNames.length]!,
      c__shouji: index % 9 === 4 ? '' : `139${String(10_000_001 + index * 7919).slice(-8)}`,
      trackProgress: String(index % 5 + 1),
      c__diqu: areas.find(({ name }) => name === `${city}市`)!.treeId!,
      c__dizhi: addressIn(make, city),
      c__wangzhi: make.chance(0.5) ? `https://www.example.com/${index}` : '',
      c__yuangongshu: String(make.between(5, 800)),
      c__leijichengjiao: closed ? make.amount(50, 28000) : '0.00',
      c__xinyongedu: make.amount(100, 5000),
      c__xiacigenjin: make.chance(0.4) ? make.moment(-make.between(-10, 30), 5) : '',
      owningHighSea: make.chance(0.04) ? make.one(make.rows('HighSea')).highSeaId! : '',
      description: make.one(['', '', '关注交付周期', '老板亲自谈价', '年底有扩产计划', '需要上门演示']),
    }
    if (!place) parent = account
    // Row 9 in a pool gets an empty owner and a creator from the staff list, whereas row 8,
    // divisible by 4, gets an application status instead.
    if (account.owningHighSea) {
      // Nobody looks after a customer in a pool, until somebody claims it.
      Object.assign(account, index % 4 ? { owningUser: '', createdBy: staff[index % staff.length]!.userId } : { applyStatus: '1' })
    }
    return account
  })
}
