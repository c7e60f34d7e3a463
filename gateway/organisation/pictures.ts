/*
 * Draws the sample pictures and maps as SVG text, with no image files behind them. `pictureAt`
 * takes a path apart and hands the rest to the drawing for that folder; `map` is called on its
 * own. Whatever varies is calculated from the name, number or place, without chance or stored
 * state, so the same request gives the same picture again. All drawings end in `svg`, which puts
 * the frame around them.
 */
import { escapeMarkup } from '../markup.ts'

/**
 * Colours are picked by remainder, so a longer or shorter list changes the colours of most
 * existing pictures.
 */
const palette = ['#5b7cfa', '#22a699', '#f2994a', '#e4576b', '#8e6bd8', '#2d9cdb', '#6a9a3b', '#c0794a']

/** A colour that stays the same for the same text. */
const colourOf = (text: string) => colourAt([...text].reduce((sum, sign) => sum + sign.codePointAt(0)!, 0))
/**
 * Expects a whole number from zero up. With eight colours, 10 gives the third, `#f2994a`.
 */
const colourAt = (number: number) => palette[number % palette.length]!

/** The picture of a person: the end of the name on a colour of their own. */
function portrait(name: string): string {
  // Taken from the whole name, though the picture shows just its last two characters, so people
  // whose names end alike can still differ in colour.
  const colour = colourOf(name)
  return svg(200, 200, `
    <defs><linearGradient id="g" x2="0" y2="1"><stop stop-color="${colour}" stop-opacity=".78"/>
    <stop offset="1" stop-color="${colour}"/></linearGradient></defs>
    <rect width="200" height="200" fill="#fff"/><rect width="200" height="200" fill="url(#g)"/>
    <text x="100" y="124" font-size="68" fill="#fff" text-anchor="middle" font-weight="500"
      font-family="PingFang SC,Noto Sans CJK SC,Microsoft YaHei,sans-serif">${escapeMarkup(name.slice(-2))}</text>`)
}

/**
 * The view box equals the size, so one unit in a drawing is one pixel. The content goes in as it
 * is; text from outside has to be escaped before, as `portrait` does.
 */
const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`
  + `${content}</svg>`

/** The pictures that sample records refer to. */
export function pictureAt(path: string): string | undefined {
  // The whole path has to match: `shop/3.svg` gives the folder `shop` and the name `3`. Without a
  // match the empty list leaves `folder` undefined.
  const [, folder, name = ''] = /^(shop|product|tea|portrait)\/(.+)\.svg$/.exec(path) ?? []
  // Comes before the conversion to a number below, because a portrait is named by text.
  if (folder === 'portrait') return portrait(name)
  if (!folder) return undefined
  return { shop, product, tea }[folder]!(Number(name))
}

/** A map around a place, which a pin marks. The more metres it is wide, the closer its streets. */
export function map(longitude: number, latitude: number, width: number): string {
  // The distance between streets in pixels: 120 up to a width of 1500 metres, 60 at 3000, and no
  // less than 30 from 6000 on, where the lines would otherwise run together.
  const block = Math.max(30, 120 * Math.min(1, 1500 / width))
  // Turns the place into an offset below 120, so that the scenery differs from place to place. A
  // longitude of 120.15507 becomes 1201551, which leaves 111.
  const shift = (degrees: number) => Math.round(degrees * 1e4) % 120
  const [x, y] = [shift(longitude), shift(latitude)]
  // Each step draws one street down and one across. The first lie at or before the edge, as the
  // offset is subtracted, and 1150 instead of 1000 leaves enough streets to reach the far edges
  // after that shift.
  const streets = Array.from({ length: Math.ceil(1150 / block) }, (_, at) => `M${at * block - x} 0v1000M0 ${at * block * 1.1 - y}h800`).join('')
  // The pin stays put with its tip at 375, 500, the middle of the picture, and the scenery moves
  // beneath it. It comes last because later shapes cover earlier ones.
  return svg(750, 1000, `
    <rect width="750" height="1000" fill="#eef1ea"/>
    <path d="M-20 ${760 - y}C200 ${640 - y} 420 ${880 - y} 780 ${700 - y}v90C420 ${970 - y} 200 ${730 - y} -20 ${850 - y}z" fill="#b9d9f0"/>
    <rect x="${430 - x}" y="${210 - y}" width="200" height="150" rx="12" fill="#cfe6c4"/>
    <path d="${streets}" stroke="#fff" stroke-width="${block / 8.5}" fill="none"/>
    <path d="M0 ${430 - y}L750 ${330 - y}" stroke="#f6d58a" stroke-width="22"/>
    <path d="M375 500c-14-26-36-44-36-72a36 36 0 0 1 72 0c0 28-22 46-36 72z" fill="#e4576b"/>
    <circle cx="375" cy="428" r="13" fill="#fff"/>`)
}

/**
 * Five walls against eight colours: the two cycles drift apart, and a pair returns only after 40
 * houses.
 */
const wall = ['#f3ece2', '#e8eef5', '#f5e9e4', '#e9f1ea', '#efeaf4']

/** A house front with an awning and windows; number and colours vary. */
function shop(number: number): string {
  const colour = colourAt(number)
  const floors = 1 + number % 3
  // Each floor adds 55 above the awning. Number 5 has three floors and starts at 25, which leaves
  // room for the roof edge.
  const top = 190 - floors * 55
  const windows = Array.from({ length: floors * 4 }, (_, at) => {
    // Four windows to a floor, counted from the top left. Window 5 is the second on the second
    // row, at x 150.
    const [x, y] = [92 + at % 4 * 58, top + 16 + Math.floor(at / 4) * 55]
    return `<rect x="${x}" y="${y}" width="40" height="30" rx="3" fill="#a9cbe6"/>`
  })
  // Six stripes of 42 make 252, exactly the width of the wall, and begin with the colour of the
  // house.
  const stripes = Array.from({ length: 6 }, (_, at) =>
    `<path d="M${74 + at * 42} 196h42v22a21 14 0 0 1-42 0z" fill="${at % 2 ? '#fff' : colour}"/>`)
  // Keeps the cloud between 60 and 339. Number 8 gives 296, which wraps to 16 and so to 76.
  const cloud = 60 + number * 37 % 280
  // The tree stands left of odd houses and right of even ones, just clear of the roof edge on
  // either side.
  const side = number % 2 ? 38 : 362
  return svg(400, 300, `
    <defs><linearGradient id="sky" x2="0" y2="1">
      <stop stop-color="#bfe0f7"/><stop offset="1" stop-color="#f4faff"/>
    </linearGradient></defs>
    <rect width="400" height="300" fill="url(#sky)"/>
    <g fill="#fff" opacity=".85">
      <ellipse cx="${cloud}" cy="42" rx="38" ry="12"/><ellipse cx="${cloud + 24}" cy="34" rx="24" ry="12"/>
    </g>
    <rect x="74" y="${top}" width="252" height="${280 - top}" rx="4" fill="${wall[number % wall.length]}"/>
    <rect x="66" y="${top - 8}" width="268" height="12" rx="4" fill="${colour}"/>
    ${windows.join('')}${stripes.join('')}
    <rect x="94" y="236" width="92" height="36" rx="3" fill="#a9cbe6"/>
    <rect x="222" y="230" width="52" height="50" rx="3" fill="${colour}"/><circle cx="264" cy="257" r="3" fill="#fff"/>
    <rect y="279" width="400" height="21" fill="#c9cfd6"/>
    <g fill="#6fae7d"><circle cx="${side}" cy="240" r="24"/><circle cx="${side}" cy="258" r="19"/></g>`)
}

/** The products by their position in the list of goods, as simple drawings. */
function product(number: number): string {
  const colour = colourAt(number)
  // Three shapes in turn, each in the product's colour: number 4 takes the second shape and the
  // fifth colour.
  const drawings = [
    `<rect x="120" y="110" width="130" height="90" rx="12" fill="${colour}"/>
      <rect x="250" y="140" width="44" height="30" rx="4" fill="#8792a2"/>
      <path d="M140 110v90M165 110v90M190 110v90" stroke="#fff" stroke-opacity=".4" stroke-width="6"/>`,
    `<rect x="130" y="70" width="140" height="170" rx="12" fill="${colour}"/>
      <rect x="150" y="92" width="100" height="52" rx="6" fill="#e8f3ff"/>
      <g fill="#fff" fill-opacity=".85">
        <circle cx="168" cy="176" r="10"/><circle cx="200" cy="176" r="10"/><circle cx="232" cy="176" r="10"/>
      </g>`,
    `<rect x="100" y="140" width="200" height="34" rx="17" fill="#8792a2"/>
      <rect x="170" y="104" width="70" height="106" rx="10" fill="${colour}"/>
      <circle cx="205" cy="157" r="16" fill="#fff" fill-opacity=".85"/>`,
  ]
  return svg(400, 300, `
    <rect width="400" height="300" fill="#f4f6fa"/><ellipse cx="200" cy="236" rx="120" ry="12" fill="#dfe4ec"/>
    ${drawings[number % drawings.length]}`)
}

/** The goods of the tea shop by their position: boxes, a pressed cake, tins, a carton and gift boxes. */
function tea(number: number): string {
  const colour = colourAt(number)
  // `x` and `y` are the middle of the leaf, so it can be placed on any of the packages.
  const leaf = (x: number, y: number) =>
    `<path d="M${x} ${y + 26}c-26-14-22-44 0-56 22 12 26 42 0 56zM${x} ${y + 34}v-44" fill="#fff" fill-opacity=".85" stroke="${colour}" stroke-width="3"/>`
  // Drawn around its middle `x`, which lets the gift box hold two of them side by side.
  const tin = (x: number) => `
    <rect x="${x - 38}" y="112" width="76" height="118" rx="8" fill="${colour}"/>
    <rect x="${x - 42}" y="92" width="84" height="26" rx="7" fill="#39424f"/>${leaf(x, 172)}`
  const drawings = {
    box: `<rect x="138" y="66" width="124" height="166" rx="6" fill="${colour}"/>
      <path d="M138 96h124" stroke="#fff" stroke-opacity=".5" stroke-width="4"/>${leaf(200, 160)}`,
    cake: `<circle cx="200" cy="150" r="82" fill="#7a5a3c"/><circle cx="200" cy="150" r="58" fill="#f3ece2"/>${leaf(200, 150)}`,
    tin: tin(200),
    carton: `<path d="M110 120l90-34 90 34v96l-90 28-90-28z" fill="#c79a63"/>
      <path d="M110 120l90 30 90-30M200 150v94" stroke="#a67b48" stroke-width="5" fill="none"/>`,
    gift: `<rect x="96" y="78" width="208" height="158" rx="8" fill="#a33a3a"/>${tin(152)}${tin(248)}`,
  }
  // Starts at position 8 with the cake; 11 is the carton, 12 and 13 are gift boxes. Lower numbers
  // give a negative index and higher ones run past the end, and both fall back to a box.
  const kind = (['cake', 'tin', 'tin', 'carton', 'gift', 'gift'] as const)[number - 8] ?? 'box'
  return svg(400, 300, `
    <rect width="400" height="300" fill="#f6f5f0"/><ellipse cx="200" cy="240" rx="120" ry="12" fill="#e2e0d6"/>
    ${drawings[kind]}`)
}
