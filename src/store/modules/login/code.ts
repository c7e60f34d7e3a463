import { tell } from '../../tell.ts'
import type { SignInForm } from './form.ts'
import { translate } from '@/core/translate.ts'
import { hideLoading, notice, showLoading, toast } from '@/platform/index.ts'
import { req_sendSecurityCode } from '@/services/user.ts'
import { useCountdown } from '@/utils/countdown.ts'
import { isPhoneAvailable } from '@/utils/tools/checks.ts'

/** Codes by text message, and the pause before the next one. */
export function useSecurityCode({ username }: SignInForm) {
  const { running: isSendCode, left: intervalNum, start: TIMER_S, stop: stopCountdown } = useCountdown()

  async function getVerificationCode(): Promise<true | null> {
    if (!username.value) return tell(translate('login.prompt.phoneNotBeEmpty'))
    if (!isPhoneAvailable(username.value)) return tell(translate('login.prompt.phoneFormatError'))
    showLoading(translate('login.prompt.sending'))
    const { success, msg, reason } = await req_sendSecurityCode(username.value)
    hideLoading()
    if (success) {
      toast(translate('login.prompt.sent'))
      return true
    }
    if (reason !== 'offline' && reason !== 'timeout') void notice(msg === '.' ? '验证码认证失败' : msg)
    return null
  }

  return { isSendCode, intervalNum, TIMER_S, stopCountdown, getVerificationCode }
}
