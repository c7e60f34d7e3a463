/*
 * Sends a security code to the phone number in the sign-in form and hands out the countdown. The
 * number is checked before anything is sent, and the result is true only if the server accepted
 * the request.
 */
import type { SignInForm } from './form.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/signInMessages.ts'
import { notice, toast, whileLoading } from '@/platform/index.ts'
import { isWordless } from '@/services/refusals.ts'
import { req_sendSecurityCode } from '@/services/signIn.ts'
import { useCountdown } from '@/utils/countdown.ts'
import { isPhoneAvailable } from '@/utils/tools/checks.ts'

/** Codes by text message, and the pause before the next one. */
export function useSecurityCode({ username }: SignInForm) {
  const { running: isSendCode, left: intervalNum, start: TIMER_S, stop: stopCountdown } = useCountdown()

  async function getVerificationCode(): Promise<true | null> {
    if (!username.value) return tell(translate('login.prompt.phoneNotBeEmpty'))
    if (!isPhoneAvailable(username.value)) return tell(translate('login.prompt.phoneFormatError'))
    const { success, msg } = await whileLoading(translate('login.prompt.sending'), () => req_sendSecurityCode(username.value))
    if (success) toast(translate('login.prompt.sent'))
    else void notice(isWordless(msg) ? '验证码认证失败' : msg)
    // Failure becomes null, as after a rejected number, so callers have one value to check. The
    // countdown does not start here; `TIMER_S` is returned for that.
    return success || null
  }

  return { isSendCode, intervalNum, TIMER_S, stopCountdown, getVerificationCode }
}
