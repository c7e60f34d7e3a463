/*
 * Turns the two password flags of an entity's setting into prompts that are answered one after the
 * other. `checkPasswords` first lists the checks that the flags call for, then `askPassword` runs
 * them in that order, and the first prompt that is given up ends the whole with false.
 */
import { tell } from '@/core/tell.ts'
import { prompt } from '@/platform/index.ts'
import type { EntitySetting } from '@/services/universal/entities.ts'
import { get_iverificationSecondPwd, get_SysiverificationSecondPwd } from '@/services/user.ts'

/**
 * False exactly when `checkPasswords` would ask nothing and return true at once.
 */
export const isGuarded = ({ isSysSecondPwd, isSecondPwd }: EntitySetting) => !!(isSysSecondPwd || isSecondPwd)

interface Password {
  name: string
  check: (inputPwd: string) => ReturnType<typeof get_iverificationSecondPwd>
}

/** An entity may ask for the password of its module, and for the user's second one. True once all were right. */
export async function checkPasswords(entity: string, { isSysSecondPwd, isSecondPwd }: EntitySetting): Promise<boolean> {
  const passwords: Password[] = []
  if (isSysSecondPwd) passwords.push({ name: '模块密码', check: inputPwd => get_SysiverificationSecondPwd({ entity, inputPwd }) })
  if (isSecondPwd) passwords.push({ name: '二级密码', check: inputPwd => get_iverificationSecondPwd({ inputPwd }) })
  for (const password of passwords) if (!await askPassword(password)) return false
  return true
}

async function askPassword({ name, check }: Password): Promise<boolean> {
  const answer = await prompt({
    title: `验证${name}`,
    placeholder: `请输入${name}`,
    confirmText: '确认',
    secret: true,
    async accepts(inputPwd) {
      if (!inputPwd) return '密码不能为空'
      // Just a refusal hands its message back to the prompt; other failures go through `tell`.
      const { success, reason, msg } = await check(inputPwd)
      return success || (reason === 'refused' ? msg : tell(msg))
    },
  })
  return answer !== null
}
