/** A user of one sample company. The same phone number may belong to users of several companies. */
export interface SampleUser {
  userId: string
  userName: string
  loginName: string
  mobilePhone: string
  password: string
  oid: string
  role: 'manager' | 'clerk'
}
