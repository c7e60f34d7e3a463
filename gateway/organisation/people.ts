import type { Role } from '../engine/model.ts'
import type { Values } from '../engine/values.ts'
import { state } from '../state.ts'

/** A user of one company. The same phone number may belong to users of several companies. */
export interface User {
  userId: string
  oid: string
  role: Role
  password: string
  secondPassword: string
  /** How the user signed in last: 2 without a password, 10 with one. */
  loginType?: 2 | 10
  /** The user's record of the entity `User`. */
  profile: Values
}

export interface Organisation {
  oid: string
  name: string
}

const samplePassword = 'Tiv-sample-1'
const sampleSecondPassword = 'Tiv-second-1'
export const sampleModulePassword = 'Tiv-module-1'

export const organisations = state<Organisation[]>(() => [
  { oid: '1001', name: '杭州云杉机电有限公司' },
  { oid: '1002', name: '苏州听泉茶业有限公司' },
])

const units: Record<string, [name: string, parent?: number][]> = {
  1001: [['总经办'], ['销售中心'], ['华东销售部', 1], ['华南销售部', 1], ['市场部'], ['技术服务部'], ['财务部'], ['人事行政部'], ['单证部', 1]],
  1002: [['总经办'], ['门店部']],
}

/** The first units of a company, each with the position of its parent. */
export const unitsOf = (oid: string) => units[oid] ?? [['总经办']]

const staff: Record<string, [name: string, unit: number, jobTitle: string][]> = {
  1001: [
    ['陈思远', 0, '总经理'], ['林晓雯', 2, '销售代表'], ['周建明', 1, '销售总监'], ['吴佳怡', 2, '区域经理'],
    ['郑浩然', 2, '销售代表'], ['王若琳', 2, '销售代表'], ['冯志强', 3, '区域经理'], ['蒋雨桐', 3, '销售代表'],
    ['沈子航', 3, '销售代表'], ['韩梅', 3, '销售代表'], ['杨帆', 4, '市场经理'], ['朱曼婷', 4, '品牌专员'],
    ['秦朗', 5, '服务经理'], ['许文博', 5, '售后工程师'], ['何静', 5, '售后工程师'], ['吕国栋', 5, '安装工程师'],
    ['施雅琴', 6, '财务经理'], ['张伟', 6, '会计'], ['孔令仪', 7, '人事经理'], ['曹阳', 7, '行政专员'],
    ['曾庆宇', 5, '售后工程师'], ['单晓红', 8, '单证员'], ['查良辰', 4, '市场专员'], ['解雨晴', 7, '培训讲师'], ['仇子墨', 5, '测试工程师'],
    ['区慧敏', 6, '出纳'],
  ],
  1002: [['陈思远', 0, '总经理'], ['顾清荷', 1, '店长'], ['陆小满', 1, '茶艺师']],
}

/** Disabled, and not activated yet. */
const accountStates: Record<string, string> = { 曹阳: '1', 仇子墨: '' }

export const users = state<User[]>(() =>
  Object.entries(staff).flatMap(([oid, people]) => people.map(([name, unit, jobTitle], index) => {
    const phone = `138000000${String(index + 1).padStart(2, '0')}`
    return newUser(oid, idOf('027', oid, index), index === 1 ? 'clerk' : 'manager', {
      userName: name,
      loginName: phone,
      mobilePhone: phone,
      email: `${phone}@example.com`,
      businessUnitId: idOf('030', oid, unit),
      jobTitle,
      gender: /[雯怡琳桐梅婷静琴仪荷满红晴敏]/.test(name) ? '2' : '1',
      birthday: `19${80 + index % 18}-0${1 + index % 9}-1${index % 10}`,
      isDisabled: accountStates[name] ?? '0',
    })
  })))

/** The edition that the whole sample plays, when one was asked for; in two of them receipts are kept apart. */
const edition = state(() => ({ name: process.env.SAMPLE_EDITION }))
export const playEdition = (name: string) => void (edition().name = name)
export const editionOf = (oid: string) => edition().name ?? (oid === '1002' ? 'LST' : 'TIV')
export const keepsReceiptsApart = (oid: string) => ['QDM', 'VOR'].includes(editionOf(oid))

export const idOf = (code: string, oid: string, index: number) => `${code}-${oid}${String(index + 1).padStart(5, '0')}`

export function newUser(oid: string, userId: string, role: Role, profile: Values): User {
  return {
    userId,
    oid,
    role,
    password: samplePassword,
    secondPassword: sampleSecondPassword,
    profile: Object.assign(profile, {
      userId,
      password: 'scrypt$16384$8$1$c2FtcGxl',
      owningUser: idOf('027', oid, 0),
      owningBusinessUnit: idOf('030', oid, 0),
      c__morenzhanghu: accountAt(oid, 0),
    }),
  }
}

/** Stands for all its users wherever people are named. */
export const everybody = '全公司'

export const roles: Record<string, Role> = { '023-manager': 'manager', '023-clerk': 'clerk' }
export const roleNames: Record<string, string> = { '023-manager': '管理员', '023-clerk': '业务员' }

/** Whether a list of people names a user, by themselves, their unit or their role. */
export const names = (list: string, { userId, role, profile }: User) => !!list && list.split(',').some(id =>
  id === everybody || id === userId || id === profile.businessUnitId || roles[id] === role)

/** The money accounts that every company has: the corporate one, cash, a private one at a bank, and two on the phone. */
export const accountAt = (oid: string, index: number) => idOf('261', oid, index)

/** The first user of a company; what happens to that account takes a verification code. */
export const isAdministrator = (userId: string, oid: string) => userId === idOf('027', oid, 0)

/** Who holds an office in a company; where it is vacant, the administrator does. */
export function userWithTitle(oid: string, jobTitle: string): User {
  const colleagues = users().filter(user => user.oid === oid)
  return colleagues.find(({ profile }) => profile.jobTitle === jobTitle) ?? colleagues[0]!
}

/** What a user signs in with. */
export const signInNames = ({ profile: { mobilePhone, email } }: User) => [mobilePhone, email].filter(Boolean)

/** Whether somebody else, in any company, signs in with this phone number or e-mail address. */
export const isTaken = (account: string, by?: User) =>
  !(by && signInNames(by).includes(account)) && users().some(user => signInNames(user).includes(account))

export const organisationOf = (user: User) => organisations().find(({ oid }) => oid === user.oid)!

/** The users, one for each company, whom a phone number or an e-mail address belongs to. */
export const usersNamed = (account: string) =>
  users().filter(user => user.profile.isDisabled === '0' && signInNames(user).includes(account))
