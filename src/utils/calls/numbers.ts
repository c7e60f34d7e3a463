/** Address books put invisible marks around a number, and keyboards a blank behind it. */
export const withoutMarks = (text: string) => text.replace(/\p{Cf}/gu, '').trim()

/** Blanks also stand within a number, and slashes for hidden digits: they part only whole ones. */
const gap = /[,，、]|(?<=[\d*]{7}(?:-\d+)?|\d{3}[\s-]\d{3,4}[\s-]\d{4})[\s/]+(?=\+?\d[\d\s*-]{6})/

/** Those that can be called. */
export const numbersIn = (text: string): string[] => withoutMarks(text).split(gap).map(part => part.trim()).filter(part => /\d/.test(part))
