/**
 * Draws the pictures of `public/`. Its output is committed; run it after a change here or in `pictures/`:
 *
 *   npm install --no-save @phosphor-icons/core@2.1.1
 *   node scripts/pictures.mjs [part of a name]
 *
 * Small pictures are glyphs of the icon font's set in two tones, listed below. Larger ones are drawings of their own.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { findChromium } from './browsers.mjs'

/**
 * Paths are resolved from this script's own place, so it can be run from any working directory.
 */
const fromRoot = path => fileURLToPath(new URL(`../${path}`, import.meta.url))

const accent = '#ff864b'
const grey = '#98a0ad'
/**
 * Paler tones are made of the same colours by opacity, so a change of one value carries through a
 * whole picture.
 */
const colours = {
  blue: '#4c84e6', green: '#2fa76d', red: '#ec5a55', amber: '#f2a33a', violet: '#8a6cf0', teal: '#22a6b3', slate: '#6f7b8e',
}

/**
 * The size is kept beside the markup because the browser's viewport is set from it later; both
 * must agree, or the picture would be cut or get an empty edge.
 */
const svg = (width, height, content) => ({
  width, height, content: `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`,
})

/**
 * The result is an `svg` element nested in another, not a picture of its own: `svg` or a template
 * must wrap it. The file is read at once, so a wrong name or weight throws while the list of
 * pictures is being built.
 */
const glyph = (name, weight, x, y, size, colour) => {
  // Files of the regular weight bear no suffix: `regular/clock.svg`, but `fill/house-fill.svg`.
  const file = `node_modules/@phosphor-icons/core/assets/${weight}/${name}${weight === 'regular' ? '' : `-${weight}`}.svg`
  // Only the outer tag goes, at its start and its end, so that the wrapper below alone decides
  // place, size and colour.
  const shapes = readFileSync(fromRoot(file), 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')
  // The shapes are drawn on a square of 256 units, which the view box scales to the wanted size:
  // at 56 each unit becomes 56 / 256, about 0.22.
  return `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 256 256" fill="${colour}">${shapes}</svg>`
}

/**
 * The glyph fills the whole square. The weight comes before the size, so a smaller icon has to
 * name its weight too, as in `icon('asterisk', colours.red, 'bold', 48)`.
 */
const icon = (name, colour = accent, weight = 'duotone', size = 96) =>
  svg(size, size, glyph(name, weight, 0, 0, size, colour))

/**
 * The glyph is centred by its numbers: 20 + 56 + 20 = 96. A glyph of another size needs another
 * offset.
 */
const badge = (name, colour) => svg(96, 96, `
  <circle cx="48" cy="48" r="48" fill="${colour}" opacity=".15"/>
  ${glyph(name, 'duotone', 20, 20, 56, colour)}`)

/**
 * It is drawn on a square of 240 units around 120, and scaled by .75 to 180. The rotation applies
 * first, so its centre is given in unscaled units. The outer ring reaches 104 + 3 = 107 units from
 * the centre, about 80 pixels, and so stays inside the edge at 90. The text stands at 122 because
 * the spacing of 4 also follows its last character and would otherwise pull it to the left by half
 * of that.
 */
const stamp = (text, colour) => svg(180, 180, `
  <g transform="scale(.75) rotate(-18 120 120)" fill="none" stroke="${colour}">
    <circle cx="120" cy="120" r="104" stroke-width="6" fill="${colour}" fill-opacity=".07"/>
    <circle cx="120" cy="120" r="90" stroke-width="2" stroke-dasharray="2 7" stroke-linecap="round"/>
    <g fill="${colour}" stroke-width="1.6" font-family="Noto Sans CJK SC" text-anchor="middle">
      <text x="122" y="137" font-size="48" letter-spacing="4">${text}</text>
    </g>
    <path d="M84 72h72M84 168h72" stroke-width="4" stroke-linecap="round" opacity=".45"/>
  </g>`)

/**
 * An empty label, as the file type `default` has, gives three lines of writing in place of the
 * plate. The label is anchored at the middle of its plate, 12 + 94 / 2 = 59; it does not shrink,
 * so a text much longer than three or four letters would run over.
 */
const document = (label, colour) => svg(160, 160, `
  <path d="M40 10h54l40 40v84a16 16 0 0 1-16 16H40a16 16 0 0 1-16-16V26a16 16 0 0 1 16-16Z" fill="${colour}" opacity=".18"/>
  <path d="M94 10l40 40h-28a12 12 0 0 1-12-12Z" fill="${colour}" opacity=".55"/>
  ${label
    ? `<rect x="12" y="84" width="94" height="42" rx="12" fill="${colour}"/>
       <text x="59" y="114" fill="#fff" font-family="Liberation Sans" font-weight="700" font-size="27" text-anchor="middle">${label}</text>`
    : `<g fill="${colour}"><rect x="44" y="72" width="70" height="9" rx="4.5"/><rect x="44" y="94" width="70" height="9" rx="4.5" opacity=".7"/>
       <rect x="44" y="116" width="42" height="9" rx="4.5" opacity=".45"/></g>`}`)

/**
 * Order matters: the ribbons reach down to 44 and the disc begins at 30, so the disc, drawn after
 * them, covers their ends.
 */
const medal = (place, colour, ribbon) => svg(96, 96, `
  <path d="M26 6h18l10 30-16 8Z" fill="${ribbon}"/><path d="M70 6H52L42 36l16 8Z" fill="${ribbon}" opacity=".65"/>
  <circle cx="48" cy="60" r="30" fill="${colour}"/><circle cx="48" cy="60" r="22" fill="#fff" opacity=".28"/>
  <text x="48" y="71" fill="#fff" font-family="Liberation Sans" font-weight="700" font-size="31" text-anchor="middle">${place}</text>`)

/**
 * The clip makes the square ground round; the corners stay transparent in a PNG. Its id can be the
 * same in each picture because each one is loaded as a document of its own.
 */
const person = (background, body) => svg(160, 160, `
  <clipPath id="round"><circle cx="80" cy="80" r="80"/></clipPath>
  <g clip-path="url(#round)">
    <rect width="160" height="160" fill="${background}"/>
    <path d="M80 98c34 0 56 22 58 62H22c2-40 24-62 58-62Z" fill="${body}" opacity=".75"/>
    <circle cx="80" cy="64" r="30" fill="${body}"/>
  </g>`)

/** A calm ground for figures: dark text reads well on it. */
const waves = colour => svg(1050, 540, `
  <rect width="1050" height="540" fill="#fff"/><rect width="1050" height="540" fill="${colour}" opacity=".1"/>
  <circle cx="950" cy="40" r="230" fill="${colour}" opacity=".08"/><circle cx="1010" cy="0" r="130" fill="${colour}" opacity=".1"/>
  <path d="M0 430c170-90 300 30 500-30s330-130 550-50v190H0Z" fill="${colour}" opacity=".08"/>
  <path d="M0 480c210-70 330 40 560-6s320-74 490-34v100H0Z" fill="${colour}" opacity=".1"/>`)

/**
 * These are bare shapes without an `svg` around them, so that the icon of a tab and the wider
 * title can both hold them. They take the square from 0 to 96.
 */
const mark = (ground, figure) => `
  <rect width="96" height="96" rx="26" fill="${ground}"/>
  <rect x="22" y="25" width="52" height="14" rx="7" fill="${figure}"/>
  <rect x="41" y="45" width="14" height="29" rx="7" fill="${figure}"/>
  <circle cx="68" cy="60" r="7" fill="${figure}" opacity=".55"/>`

/**
 * An addition widens the picture from 300 to 460. Without one the second text is empty and draws
 * nothing. The text begins at 118, clear of the mark's 96 units.
 */
const title = (colour, ground, figure, addition = '') => svg(addition ? 460 : 300, 96, `${mark(ground, figure)}
  <g fill="${colour}" font-family="Liberation Sans, Noto Sans CJK SC">
    <text x="118" y="71" font-size="66" font-weight="700" letter-spacing="4">TIV</text>
    <text x="262" y="68" font-size="50" stroke="${colour}" stroke-width="1.4">${addition}</text>
  </g>`)

/**
 * Returns the same shape as `svg`, so the loop below does not tell drawings in files from those
 * made here.
 */
const drawing = name => {
  const content = readFileSync(fromRoot(`scripts/pictures/${name}.svg`), 'utf8')
  // Width and height must stand side by side in this order, as whole numbers without a unit.
  // Otherwise there is no match, and taking it apart throws. The first such pair in the file
  // counts, so it has to be that of the outer tag.
  const [, width, height] = content.match(/width="(\d+)" height="(\d+)"/)
  return { width: Number(width), height: Number(height), content }
}

/**
 * Each key is a path below `public/`, and its ending decides how the picture is written: SVG as
 * text, JPEG and PNG as a screenshot. All entries are built before any is chosen, so a missing
 * glyph or drawing stops the script even if another picture was asked for.
 */
const pictures = {
  'favicon.svg': svg(96, 96, mark(accent, '#fff')),
  // Browsers draw the icon of a tab anew with each change of its address; a drawing would be a document each time.
  'favicon.png': svg(96, 96, mark(accent, '#fff')),

  'static/tab/index.png': icon('house', accent, 'fill'),
  'static/tab/index_s.png': icon('house', '#b4b9c2', 'regular'),
  'static/tab/use.png': icon('squares-four', accent, 'fill'),
  'static/tab/use_s.png': icon('squares-four', '#b4b9c2', 'regular'),
  'static/tab/agencyCenter.png': icon('check-square', accent, 'fill'),
  'static/tab/agencyCenter_s.png': icon('check-square', '#b4b9c2', 'regular'),
  'static/tab/my.png': icon('user', accent, 'fill'),
  'static/tab/my_s.png': icon('user', '#b4b9c2', 'regular'),
  'static/tab/ai.png': drawing('assistant'),

  'static/digital.png': waves(accent),
  'static/theme-a.jpg': waves('#578dd9'),
  'static/theme-c.jpg': waves('#52c41a'),
  'static/code.png': drawing('portrait'),
  'static/hd_default.jpg': drawing('code-to-come'),
  'static/huodongbiao.png': svg(56, 72, `
    <path d="M12 6v60" stroke="${accent}" stroke-width="7" stroke-linecap="round"/>
    <path d="M12 8h36a3 3 0 0 1 2 5L41 23l9 10a3 3 0 0 1-2 5H12Z" fill="${accent}" opacity=".6"/>`),
  'static/mianbanqiehuan.png': icon('layout', '#868e9a'),
  'static/time.png': icon('clock', grey),
  'static/public/attachment.png': svg(160, 160, `
    <rect width="160" height="160" rx="20" fill="${colours.blue}" opacity=".12"/>
    ${glyph('paperclip', 'regular', 40, 40, 80, colours.blue)}`),

  'static/common-img/account_duigong.png': badge('bank', colours.blue),
  'static/common-img/account_geren.png': badge('user', accent),
  'static/common-img/account_tb.png': badge('arrows-left-right', colours.teal),
  'static/common-img/account_xianjin.png': badge('money', colours.amber),
  'static/common-img/account_yinhang.png': badge('credit-card', colours.violet),
  'static/common-img/account_weixin.png': badge('wechat-logo', colours.green),
  'static/common-img/account_zhifubao.png': badge('wallet', colours.blue),
  'static/common-img/arrow.png': icon('arrow-bend-up-left', accent, 'regular'),
  'static/common-img/biaotifuhao.png': svg(48, 48, `
    <rect x="14" y="6" width="12" height="36" rx="6" fill="${accent}"/><rect x="30" y="16" width="8" height="26" rx="4" fill="${accent}" opacity=".35"/>`),
  'static/common-img/bitian.png': icon('asterisk', colours.red, 'bold', 48),
  'static/common-img/delete.png': icon('trash', colours.red),
  'static/common-img/money.png': icon('wallet'),
  'static/common-img/photoerror.jpg': drawing('photo-missing'),
  'static/common-img/price.png': icon('coins', colours.amber),
  'static/common-img/qsy.png': drawing('empty'),
  'static/common-img/water_xiaIcon.png': icon('caret-down', grey, 'bold', 48),

  'static/common-img/currency/piliangcaozuo.svg': icon('list-checks'),
  'static/common-img/currency/quxiaopiliang.svg': icon('x-circle'),
  'static/common-img/currency/pm_icon.png': icon('ranking'),
  'static/common-img/currency/pm_1.png': medal(1, '#f5b52e', colours.red),
  'static/common-img/currency/pm_2.png': medal(2, '#a9b5c6', colours.blue),
  'static/common-img/currency/pm_3.png': medal(3, '#d9935f', colours.teal),
  'static/common-img/currency/yy_1.png': icon('plus', accent, 'bold'),
  'static/common-img/currency/yy_2.png': icon('x', accent, 'bold'),

  'static/common-img/customer/sc-contact-ed.png': person('#ffe9dd', accent),
  'static/common-img/customer/sc-contact.png': person('#e8ecf2', '#9aa6b8'),
  'static/common-img/public/default-head.png': person('#ffe9dd', accent),

  ...Object.fromEntries(Object.entries({
    pdf: ['PDF', colours.red], doc: ['DOC', colours.blue], xls: ['XLS', colours.green], ppt: ['PPT', accent],
    csv: ['CSV', colours.teal], txt: ['TXT', colours.slate], jpg: ['JPG', colours.violet], png: ['PNG', colours.violet],
    mp3: ['MP3', colours.amber], mp4: ['MP4', '#5b6ee1'], default: ['', grey],
  }).map(([name, look]) => [`static/common-img/file-type/${name}.png`, document(...look)])),

  'static/common-img/home_config/open.png': icon('eye', grey, 'regular'),
  'static/common-img/home_config/close.png': icon('eye-closed', grey, 'regular'),
  'static/common-img/home_config/sys.png': drawing('figures'),

  'static/common-img/popup/add-customer.svg': icon('note-pencil'),
  'static/common-img/popup/loading.png': svg(96, 96, `
    <circle cx="48" cy="48" r="36" fill="none" stroke="#fff" stroke-width="8" opacity=".3"/>
    <path d="M48 12a36 36 0 0 1 36 36" fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round"/>`),
  'static/common-img/loading.svg': svg(48, 48, `
    <g fill="none" stroke="${accent}" stroke-width="5" stroke-linecap="round">
      <circle cx="24" cy="24" r="18" opacity=".25"/>
      <path d="M24 6a18 18 0 0 1 18 18">
        <animateTransform attributeName="transform" type="rotate" from="0 24 24" to="360 24 24" dur="0.9s" repeatCount="indefinite"/>
      </path>
    </g>`),

  'static/common-img/public/address.png': icon('map-pin', grey, 'regular'),
  'static/common-img/public/address_s.png': icon('map-pin', accent, 'fill'),
  'static/common-img/public/tj.png': icon('chart-bar', grey, 'regular'),
  'static/common-img/public/tj_s.png': icon('chart-bar', accent, 'fill'),
  'static/common-img/public/clear-input.png': icon('x-circle', '#b4b9c2', 'fill'),
  'static/common-img/public/more-down.png': icon('caret-down', grey, 'bold', 48),

  'static/common-img/public/await.png': stamp('审批中', colours.amber),
  'static/common-img/public/pass.png': stamp('已通过', colours.green),
  'static/common-img/public/reject.png': stamp('已拒绝', colours.red),
  'static/common-img/public/repeal.png': stamp('已取消', colours.slate),
  'static/common-img/public/review.png': stamp('待复议', colours.violet),
  'static/common-img/public/daichuli.png': stamp('待提交', colours.blue),
  'static/common-img/public/finished.png': stamp('已结束', colours.slate),
  'static/common-img/public/processed.png': stamp('已处理', colours.green),
  'static/common-img/public/untreated.png': stamp('待处理', accent),
  'static/common-img/public/denied.png': stamp('待审批', colours.amber),

  'static/common-img/share_img/qdm.png': drawing('share'),
  'static/common-img/title/login-title.png': title(accent, accent, '#fff'),
  'static/common-img/title/login-title1.png': title('#fff', '#fff', accent),
  'static/common-img/title/login-title-lst.png': title(accent, accent, '#fff', '记账'),

  'hybrid/html/static/tiv.png': drawing('assistant'),
  'hybrid/html/static/user.png': person('#ffe9dd', accent),
  'hybrid/html/static/send.png': icon('paper-plane-right', accent, 'fill'),
  'hybrid/html/static/tupian.png': icon('image', '#868e9a'),
}

/**
 * Where no browser is found, the path is undefined and Playwright looks for the one it has
 * installed itself.
 */
const browser = await chromium.launch({ executablePath: findChromium() })
/**
 * One page serves all pictures in turn. Its scale is 1 by default, so one unit of a drawing
 * becomes one pixel.
 */
const page = await browser.newPage()
/**
 * The name is matched anywhere in the path: `tab/my` draws `static/tab/my.png` and
 * `static/tab/my_s.png`. Without an argument the empty text matches all.
 */
const wanted = Object.entries(pictures).filter(([name]) => name.includes(process.argv[2] ?? ''))

// Pictures are made one after another, since each sets size and content of the shared page.
for (const [name, { width, height, content }] of wanted) {
  const path = fromRoot(`public/${name}`)
  mkdirSync(dirname(path), { recursive: true })
  if (name.endsWith('.svg')) {
    // Breaks vanish together with the indentation around them, and no space takes their place. A
    // tag in the templates must therefore not be broken between two attributes, or they would run
    // together.
    writeFileSync(path, `${content.replace(/\s*\n\s*/g, '')}\n`)
    // SVG files do not pass through the browser, so the animation in `loading.svg` is kept.
    continue
  }
  // A screenshot covers the viewport, so this sets the size of the file.
  await page.setViewportSize({ width, height })
  // The usual margin of a page would shift the picture by 8 pixels, and as an inline element it
  // would leave a gap for text below it.
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${content}`)
  // JPEG has no transparency, so its pictures need a ground of their own, as `waves` draws. For
  // PNG the page's white is left out, which keeps corners and pale tones transparent.
  await page.screenshot(name.endsWith('.jpg') ? { path, type: 'jpeg', quality: 88 } : { path, omitBackground: true })
}
await browser.close()
// A count of 0 means that no path contains the given part.
console.log(`${wanted.length} pictures`)
