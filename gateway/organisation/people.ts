import { state } from '../state.ts'

/** A user of one company. The same phone number may belong to users of several companies. */
export interface User {
  userId: string
  userName: string
  loginName: string
  mobilePhone: string
  email: string
  password: string
  secondPassword: string
  oid: string
  role: Role
  businessUnitName: string
}

export type Role = 'manager' | 'clerk'

export interface Organisation {
  oid: string
  name: string
}

export const samplePassword = 'Tiv-sample-1'

export const organisations = state<Organisation[]>(() => [
  { oid: '1001', name: '杭州云杉机电有限公司' },
  { oid: '1002', name: '苏州听泉茶业有限公司' },
])

export const users = state<User[]>(() => [
  person('1001', '01', '陈思远', '13800000001', 'manager', '总经办'),
  person('1001', '02', '林晓雯', '13800000002', 'clerk', '华东销售部'),
  person('1002', '01', '陈思远', '13800000001', 'manager', '总经办'),
])

function person(oid: string, number: string, userName: string, phone: string, role: Role, businessUnitName: string): User {
  return {
    userId: `027-${oid}${number}`,
    userName,
    loginName: phone,
    mobilePhone: phone,
    email: `${phone}@example.com`,
    password: samplePassword,
    secondPassword: '',
    oid,
    role,
    businessUnitName,
  }
}

export const organisationOf = (user: User) => organisations().find(({ oid }) => oid === user.oid)!

/** The users, one for each company, whom a phone number or an e-mail address belongs to. */
export const usersNamed = (account: string) =>
  users().filter(({ mobilePhone, email }) => mobilePhone === account || email === account)
