export interface UserInfo {
  userId: string
  userName: string
  loginToken: string
  mobilePhone: string
  loginName: string
  oid: string
  oName: string
  businessUnitName?: string
  roleId?: string
  appid?: string
  /** The organisation's server address; ends with "/". */
  serviceurl: string
  imgBucketDomain: string
  fileBucketDomain: string
  versionSystem?: string
  systemVersion?: string
  isPropagandaFormSet?: string
  isOpenConferenceCenter?: boolean
  enableCallCenter?: string | boolean
  parentUserID?: string
  parentUserName?: string
  myAvatarUrl?: string
  auth_corpId?: string
}

/** A sign-in by password, as the form starts with it the next time. */
export interface SignInParameters {
  username: string
  /** Empty unless the user wants the password remembered. */
  userpass: string
  memory: boolean
  organization_id: string
}

export interface RememberedAccount {
  name: string
  pass: string
  organization_id: string
}
