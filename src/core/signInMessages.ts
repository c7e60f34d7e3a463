/*
 * Holds the sign-in texts as nested sections and exports a lookup bound to them. A caller passes a
 * dotted key, which is followed one name at a time: 'login.prompt.sending' goes through login and
 * prompt to 发送中. A key that leads to no text is returned as it came, so a missing entry shows up
 * on the page as its key and raises no error.
 */
import { translator } from './translator.ts'

/** The texts that one reads before one is signed in. They come with the start of the client, all others with its pages. */
export const signInMessages = {
  common: {
    and: '和',
    noData: '暂无数据',
    showMore: '显示更多',
    hideMore: '隐藏更多',
  },
  login: {
    loginPass: '密码登录',
    loginCode: '验证码登录',
    protocal: '请勾选协议',
    submit: '登录',
    identify: '同意',
    agreeements: '协议',
    agreementUser: '用户协议',
    agreementPrivacy: '隐私协议',
    consentAgreement: '请先勾选用户协议和隐私协议',
    getSMSCode: '获取验证码',
    remember: '记住密码',
    forget: '忘记密码',
    placeholder: {
      username: '手机号',
      userPhone: '手机号',
      password: '密码',
      code: '验证码',
    },
    prompt: {
      logging: '登录中',
      sending: '发送中',
      sent: '已发送',
      CodeEorr: '验证码不能为空',
      sendFail: '发送失败',
      loginSuccess: '登录成功',
      loginFail: '登录失败',
      canNotBeEmpty: '用户名或密码不能为空',
      usernameFormatError: '用户名格式有误',
      phoneNotBeEmpty: '手机号码不能为空',
      phoneFormatError: '手机号码格式不正确',
      mailboxFormatError: '邮箱格式不正确',
      SMSCodeNotBeEmpty: '短信验证码不能为空',
      passwordEroo: '密码不一致',
    },
    tip: {
      title: '服务协议和隐私政策',
      content: {
        prefix: '请你务必审慎阅读、充分理解"用户协议"和"隐私政策"各条款,包括但不限于:为了向你即时通信、内容分享等服务。你可以阅读',
        suffix: '了解详细信息。如你同意,请点击同意开始接受我们的服务。',
      },
    },
  },
  reset: {
    title: {
      prefix: '验证码已发送到',
      suffix: '请查收',
    },
    placeholder: {
      enterCode: '请输入验证码',
    },
  },
  resetPass: {
    title: '密码至少6位字符',
    placeholder: {
      enterNew: '请输入新密码',
      enterNewRe: '再次输入新密码',
    },
  },
  retrieve: {
    title: '找回密码功能将暂停您当前的密码,请在验证身份后设置新密码',
    placeholder: {
      input: '请输入登录账号(手机号/邮箱)',
    },
  },
} as const

/**
 * Knows this table alone: 'search' has no entry here and comes back as 'search'. The export in
 * translate.ts has the same name, so the import path decides which texts are found.
 */
export const translate = translator(signInMessages)
