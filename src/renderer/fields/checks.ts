import type { MaterialOf } from '@/material/index.ts'

type Expression = MaterialOf<'ConfigInput'>['expression'][number]

const settings = import.meta.env as Record<string, string | undefined>
/** The mail providers that a company accepts; all of them unless a setting names some. */
const mailDomains = (settings.VITE_MAIL_DOMAINS ?? '').split(',').filter(Boolean)

/** What a text has to look like, by the name that the designer gives it. */
const patterns: Partial<Record<string, RegExp>> = {
  number: /^\d*$/,
  english: /^[A-Za-z]+$/,
  internetsite: /^((https?|ftp|rtsp|mms):\/\/)?([\w!~*'().&=+$%-]+(:[\w!~*'().&=+$%-]+)?@)?[a-z0-9-]+(\.[a-z0-9-]+)+(:\d{1,5})?(\/[^\s]*)?$/,
  mobilephone: /^1[345789]\d{9}$/,
  idcard15: /^([1-6][1-9]|50)\d{4}\d{2}((0[1-9])|10|11|12)(([0-2][1-9])|10|20|30|31)\d{3}$/,
  idcard18: /^([1-6][1-9]|50)\d{4}(18|19|20)\d{2}((0[1-9])|10|11|12)(([0-2][1-9])|10|20|30|31)\d{3}[0-9Xx]$/,
  cods: /^[0-9A-HJ-NPQRTUWXY]{2}\d{6}[0-9A-HJ-NPQRTUWXY]{10}$/,
  chinapostalcode: /^(0[1-7]|1[0-356]|2[0-7]|3[0-6]|4[0-7]|5[1-7]|6[1-7]|7[0-5]|8[013-6])\d{4}$/,
  bankcardno: /^[1-9]\d{9,29}$/,
  qq: /[1-9]\d{4,}/,
  wechat: /^[a-zA-Z][-_a-zA-Z0-9]{5,19}$/,
  money: /^\d+(\.\d{1,4})?$/,
}

const isMail = (text: string) => {
  const [, domain = ''] = /^[\w.-]+@([\w-]+(?:\.[\w-]+)+)$/.exec(text) ?? []
  return !!domain && (!mailDomains.length || mailDomains.includes(domain))
}

const fits = (kind: string, text: string) => kind === 'email' ? isMail(text) : patterns[kind]?.test(text) ?? true

/** Of several that are broken, the first of these is told. */
const rules: Record<Expression['type'], (text: string, expression: Expression, name: string) => string | false> = {
  /** Whether something is there is asked for every field. */
  required: () => false,
  minlength: (text, { value }, name) => Number(value) > 0 && text.length < Number(value) && `${name}不能小于${value}个字符`,
  maxlength: (text, { value }, name) => Number(value) > 0 && text.length > Number(value) && `${name}不能大于${value}个字符`,
  regexp: (text, { value }) => !fits(value, text) && '校验不通过',
}

/** What is wrong with a text, by the rules that the designer gave the element; nothing while it is empty. */
export function checkOf({ expression, label }: { expression: readonly Expression[]; label: { text?: string | undefined } }) {
  const name = label.text ?? ''
  return (text: string): string | undefined => {
    if (!text) return undefined
    for (const [type, mistakeOf] of Object.entries(rules)) {
      for (const expected of expression) {
        const mistake = expected.type === type && mistakeOf(text, expected, name)
        if (mistake) return expected.msg || mistake
      }
    }
    return undefined
  }
}
