/** A text as it stands in web pages, drawings and office files. */
export const escapeMarkup = (text: string) => text.replace(/[<>&"]/g, sign => `&#${sign.charCodeAt(0)};`)
