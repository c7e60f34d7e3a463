/** Address books put invisible marks around a number, and keyboards a blank behind it. */
export const numberIn = (text: string) => text.replace(/\p{Cf}/gu, '').trim()

/** A whole number with what parts it from the next one: of a mobile phone, a hotline, or a landline with its area code and extension. */
const wholeNumber = /((?:(?:\+|00)?86[\s-]?)?(?:1[3-9](?:[\s-]?[\d*]){9}|[48]00(?:[\s-]?\d){7}|(?:0\d{2,3}[\s-]?)?[2-9][\d*]{2,3}[\s-]?[\d*]{4}(?:-\d{1,6})?))(?:[\s/、，]+|$)/gy

/** Those that can be called. Blanks also stand within a number, and a slash for a digit that is hidden: they part only whole ones. */
export const numbersIn = (text: string): string[] => text.split(',').map(numberIn).filter(Boolean).flatMap(part => {
  const found = [...part.matchAll(wholeNumber)]
  return found.map(([whole]) => whole).join('') === part ? found.map(([, number]) => number!) : part
})
