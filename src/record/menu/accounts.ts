/*
 * Holds the actions on a user's account: disabling it, and opening the parts that reset or unbind
 * it. Each is wrapped by `verified`, which for an administrator's account first sends a code and
 * has it typed in. The action itself, with any question of its own, starts after that.
 */
import type { OpenRecord } from '../page/openRecord.ts'
import { submitChange } from './submitChange.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { askAt } from '@/form/atPage.ts'
import { askPart, keepPage, modal, type Page, prompt, whileLoading } from '@/platform/index.ts'
import { sendVerificationCode, validateCode } from '@/services/universal/trade.ts'
import { UserDisabled } from '@/services/user.ts'

/**
 * A field that is absent and one without a value both give the empty string, so `isActive` counts
 * either as not activated.
 */
export const storedValue = ({ fields }: OpenRecord, name: string) =>
  fields.find(({ fieldName }) => fieldName === name)?.fieldValue ?? ''

/** An account without a state was never activated. */
export const isActive = (record: OpenRecord) => !['', '1'].includes(storedValue(record, 'isDisabled'))

/**
 * `verified` can be called here, above its definition, because function declarations are hoisted;
 * as a `const` it would throw while the module loads.
 */
export const disableAccount = verified(async record => {
  if (!await modal({ title: translate('popup.title'), content: translate('popup.Disable') })) return
  await submitChange(record, () => UserDisabled(record.id), { done: '禁用成功' })
})

export const resetAccount = verified(record => askPart(() => import('./AccountReset.vue'), { record }))

export const unbindAccount = verified(record => askPart(() => import('./AccountUnbind.vue'), { record }))

/** Changes to an administrator's account need a code that was sent to its owner. */
function verified(action: (record: OpenRecord) => Promise<unknown>) {
  return async (record: OpenRecord) => {
    // The phone number is preferred, and the email address serves when that is empty. Without an
    // accepted code the action is skipped silently, as `askCode` has dealt with the user.
    if (!record.isAdmin || await askCode(storedValue(record, 'mobilePhone') || storedValue(record, 'email'), record.page)) await action(record)
  }
}

async function askCode(sendTarget: string, page: Page): Promise<boolean> {
  const { success, data, reason, msg } = await whileLoading(translate('login.prompt.sending'), () => keepPage(page, sendVerificationCode(sendTarget)))
  // Without an answer, an earlier code may still count.
  if (!success && reason !== 'refused') return !!tell(msg)
  // Also reached when the sending was refused: the prompt then shows the server's message in place
  // of the text of a success.
  const code = await askAt(page, () => prompt({
    title: translate('login.placeholder.code'),
    content: success ? data : msg,
    placeholder: translate('reset.placeholder.enterCode'),
    // The code is checked while the prompt is open. A refused one gets a text saying it is wrong,
    // while any other failure is told to the user by `tell`.
    async accepts(typed) {
      const reply = await keepPage(page, validateCode(sendTarget, typed))
      return reply.success || (reply.reason === 'refused' ? '验证码输入错误' : tell(reply.msg))
    },
  }))
  // The typed text has served its purpose; anything but null lets the action run.
  return code !== null
}
