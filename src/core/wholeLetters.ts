/** Servers and scripts that cut texts by their length leave halves of emojis, which cannot be encoded. */
export const wholeLetters = (text: string) => text.replace(/\p{Surrogate}/gu, '')
