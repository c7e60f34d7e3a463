import { ref } from 'vue'
import { forgetOldPassword } from '../login/accounts.ts'
import { requestByPassword } from '../login/requests.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { endsSessionItself, leaveSession, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tellAt } from '@/form/atPage.ts'
import type { Page } from '@/platform/index.ts'
import { get_iverificationSecondPwd, req_ResetPassWord, save_SecondaryPassword } from '@/services/user.ts'

export type PasswordField = 'password' | 'new_password' | 'q_password'

/** "0" is the sign-in password, "1" the second one that protects chosen records. */
export type PasswordKind = '0' | '1'

/** The passwords as typed; they live nowhere else. */
export function usePasswords() {
  const password = ref('')
  const new_password = ref('')
  const q_password = ref('')
  /** The old password is asked for. */
  const is_set_paw = ref(true)
  const fields = { password, new_password, q_password }

  const PASSOWORD_INPUT = (field: PasswordField, value: string) => void (fields[field].value = value)
  const IS_SET_PWA = (asked: boolean) => void (is_set_paw.value = asked)

  function NULL_DATA() {
    for (const field of Object.values(fields)) field.value = ''
  }

  function mistake(): string | undefined {
    if (is_set_paw.value && !password.value) return '原始密码不能为空'
    if (!new_password.value) return '新密码不能为空'
    if (!q_password.value) return '确认密码不能为空'
    if (new_password.value !== q_password.value) return '新密码与确认密码不相同'
    if (!/^.{6,18}$/.test(new_password.value)) return '请确保密码长度在6-18位'
    if (!/^[\dA-Za-z]+$/.test(new_password.value)) return '密码只能包含字母和数字'
  }

  async function SUBMIT(kind: PasswordKind, page?: Page): Promise<true | null> {
    const wrong = mistake()
    if (wrong) return tellAt(page, wrong)
    return kind === '0' ? endsSessionItself(changePassword(page)) : changeSecondPassword(page)
  }

  async function changePassword(page?: Page): Promise<true | null> {
    const { mobilePhone, oid } = signedInUser()!
    const changed = new_password.value
    const reply = await req_ResetPassWord(password.value.trim(), changed)
    const isChanged = reply.success || isUnanswered(reply) && (await requestByPassword(mobilePhone, oid, changed)).success
    if (!isChanged) return tellAt(page, reply.msg)
    forgetOwnPassword()
    await leaveSession({ reason: reply.data || '密码修改成功' })
    return true
  }

  /** Went out without an answer: the old password may have had its day. */
  let unsure = ''

  async function changeSecondPassword(page?: Page): Promise<true | null> {
    const inputPwd = new_password.value
    const reply = await save_SecondaryPassword({ oldPassword: password.value, newPassword: inputPwd })
    if (isUnanswered(reply)) unsure = inputPwd
    const isChanged = reply.success || inputPwd === unsure && (await get_iverificationSecondPwd({ inputPwd })).success
    if (!isChanged) return tellAt(page, reply.msg)
    unsure = ''
    return true
  }

  return { password, new_password, q_password, is_set_paw, PASSOWORD_INPUT, IS_SET_PWA, NULL_DATA, SUBMIT }
}

/** The account of the signed-in user stays remembered without it, whoever stands on the sign-in form. */
export function forgetOwnPassword() {
  const user = signedInUser()
  const last = storage.get('loginMode') === 'password' && storage.get('cache_loginParams')
  for (const username of new Set([user?.mobilePhone, user?.loginName, last ? last.username : undefined])) {
    if (username) forgetOldPassword(username)
  }
}
