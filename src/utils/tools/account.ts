/**
 * An account as it was entered. Phones fill in a mobile number with its country, blanks, hyphens and invisible marks; all else
 * stays as it was typed.
 */
export const accountIn = (text: string) =>
  /^(?:(?:\+|00)?86)?(1[3-9]\d{9})$/.exec(text.replace(/[\s\p{Cf}\p{Pd}]/gu, ''))?.[1] ?? text.trim()
