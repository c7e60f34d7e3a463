/** The signed-in user, as the sign-in endpoint returns it. */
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
  /** Prefixes of stored pictures and files. */
  imgBucketDomain: string
  fileBucketDomain: string
  versionSystem?: string
  isOpenConferenceCenter?: string | boolean
  enableCallCenter?: string | boolean
  parentUserID?: string
  parentUserName?: string
  myAvatarUrl?: string
}
