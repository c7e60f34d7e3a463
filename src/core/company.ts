/** The settings of a build; without them the client serves the sample organisation on its own origin. */
const settings = import.meta.env as Record<string, string | undefined>
/**
 * Outside a browser there may be no `location`; the addresses then become relative to an empty
 * origin.
 */
const origin = globalThis.location?.origin ?? ''
/**
 * With `||` a setting that is present but empty counts as unset, too.
 */
const serviceHost = settings.VITE_SERVER_ADDRESS || origin
const systemHost = settings.VITE_SYSTEM_HOST || serviceHost

const isLst = settings.VITE_PRODUCT === 'LST'
const web = settings.VITE_WEB_SITE || origin

/**
 * Everything here is worked out once, when the module loads. If only VITE_SERVER_ADDRESS is set,
 * requests, pictures, verification codes and the agreement page all follow it, while `web` stays
 * on the page's own origin. `as const` makes the fields read-only for the type checker but does
 * not freeze the object.
 */
export const company = {
  name: '青岚数联科技有限公司',
  app_name: 'TIV',
  sub_name: '岚山通',
  phone: settings.VITE_SERVICE_PHONE || '400-800-0000',
  web,
  img: '/static/common-img/title/login-title.png',
  img1: '/static/common-img/title/login-title1.png',
  img2: '/static/common-img/title/login-title-lst.png',
  /** The maker's own organisation. */
  appid: settings.VITE_APPID || '100-00000000-0000-4000-8000-000000001001',
  request_url: serviceHost,
  picture_storage: settings.VITE_PICTURE_STORAGE || `${serviceHost}/bucket`,
  packageName: settings.VITE_PACKAGE_NAME || 'com.example.tiv',
  isLst,
  isUpgrade: true,
  dynamicVerCodeUrl: `${systemHost}/verifyCodeManagerment/lookDynamicVerifyCode`,
  agreement_url: `${serviceHost}/${isLst ? 'privacy_agreements' : 'privacy_agreement'}.html`,
  agreement: 'TIV 与岚山通由青岚数联科技有限公司运营。您注册、登录和使用本产品，即表示同意以本协议约定的方式使用服务：'
    + '请妥善保管账号与密码，仅录入您有权处理的业务数据，并遵守所在企业的管理规定；我们按协议提供服务、保护您的数据，'
    + '不会将其用于约定之外的用途。协议全文、更新记录与联系方式请见我们的官方网站。',
} as const

export const productName = company.isLst ? company.sub_name : company.app_name
