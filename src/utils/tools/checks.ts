const phoneNumbers = [
  // Mobile numbers, also several together, also with masked digits.
  /^(1[3-9]\d[\d*/]{8},?)*$/,
  /^(\d{2,5}-)?(\d{7,9})?$/,
  /^[48]00-?\d{7}/,
  /0[1-9]\d[\d*/]{8}$/,
]

/** An empty text passes: whether a number is needed is for the caller to check. */
export const isPhoneAvailable = (text: string) => phoneNumbers.some(pattern => pattern.test(text))

export const isMailBoxAvailable = (text: string) =>
  /^[a-z\d]+([-_.%][a-z\d]*)*@([a-z\d]+[-.])+[a-z\d]{2,5}$/i.test(text)

/** The looser of the two checks. */
export const email = (text: string) => /^[\w.-]+@[\w.-]+(\.[a-z]+){1,2}$/i.test(text)

const word = '[a-z\\d~-]'
const sign = '[^a-z\\d~-]'
// No part of a text fits in two ways, so that a long one is read once and not in all combinations.
const webAddress = new RegExp(`^https?://${word}(${word}|${sign}(?=${word}))*(${sign}(?!${word})(${word}|/)+|/)?$`, 'i')

/** Words with one sign between each two; only a path at the end may have slashes side by side. */
export const isWebAddress = (text: string) => webAddress.test(text)
