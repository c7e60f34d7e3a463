const palette = ['#5b7cfa', '#22a699', '#f2994a', '#e4576b', '#8e6bd8', '#2d9cdb', '#6a9a3b', '#c0794a']

/** A colour that stays the same for the same text. */
const colourOf = (text: string) => palette[[...text].reduce((sum, sign) => sum + sign.codePointAt(0)!, 0) % palette.length]!

/** The picture of a person: the end of the name on a colour of their own. */
export function portrait(name: string): string {
  const colour = colourOf(name)
  return svg(200, 200, `
    <defs><linearGradient id="g" x2="0" y2="1"><stop stop-color="${colour}" stop-opacity=".78"/>
    <stop offset="1" stop-color="${colour}"/></linearGradient></defs>
    <rect width="200" height="200" fill="#fff"/><rect width="200" height="200" fill="url(#g)"/>
    <text x="100" y="124" font-size="68" fill="#fff" text-anchor="middle" font-weight="500"
      font-family="PingFang SC,Noto Sans CJK SC,Microsoft YaHei,sans-serif">${escape(name.slice(-2))}</text>`)
}

export const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`

const escape = (text: string) => text.replace(/[<>&"]/g, (sign) => `&#${sign.charCodeAt(0)};`)
