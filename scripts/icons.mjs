/**
 * Makes the icon font, its class table and its list of names from `icons.txt`. Its output is committed; run it after
 * a change of that table:
 *
 *   npm install --no-save @phosphor-icons/core@2.1.1 svgicons2svgfont@14 svg2ttf@6 ttf2woff@3 wawoff2@2
 *   node scripts/icons.mjs
 */
import { Buffer } from 'node:buffer'
import { copyFileSync, createReadStream, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import svg2ttf from 'svg2ttf'
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont'
import ttf2woff from 'ttf2woff'
import wawoff2 from 'wawoff2'

/**
 * Paths are resolved from this script's own place, so it can be run from any working directory.
 */
const fromRoot = path => fileURLToPath(new URL(`../${path}`, import.meta.url))
const fonts = 'public/style/iconfonts'

/**
 * Fields are parted by exactly one space; a second space would shift the drawing out of its place.
 * Without the trim, a line break at the end of the table would give one more icon without code or
 * drawing.
 */
const icons = readFileSync(fromRoot('scripts/icons.txt'), 'utf8').trim().split('\n').map(line => {
  const [name, code, drawing] = line.split(' ')
  return { name, code, drawing }
})

/**
 * The weight follows a slash and may be left out: `heart/fill` is read from `fill/heart-fill.svg`,
 * plain `heart` from `regular/heart.svg`.
 */
function drawingFile(drawing) {
  const [name, weight] = drawing.split('/')
  const path = weight ? `${weight}/${name}-${weight}` : `regular/${name}`
  return fromRoot(`node_modules/@phosphor-icons/core/assets/${path}.svg`)
}

/**
 * Icons that share a drawing share one glyph, which lists the code points of them all, so the
 * outline is stored once.
 */
async function svgFont() {
  const font = new SVGIcons2SVGFontStream({
    fontName: 'iconfont', fontHeight: 1024, descent: 128, normalize: true, log: () => {},
  })
  for (const drawing of new Set(icons.map(icon => icon.drawing))) {
    // The font stream takes name and code points from the `metadata` of the stream it is given, so
    // they must be set before `write`.
    const glyph = createReadStream(drawingFile(drawing))
    const unicode = icons.filter(icon => icon.drawing === drawing)
      .map(icon => String.fromCodePoint(Number.parseInt(icon.code, 16)))
    glyph.metadata = { name: drawing.replace('/', '-'), unicode }
    font.write(glyph)
  }
  // The font is complete only after `end`; then its chunks can be collected.
  font.end()
  return Buffer.concat((await font.toArray()).map(chunk => Buffer.from(chunk))).toString()
}

/**
 * A fixed time stamp keeps the bytes equal between runs, so the committed font changes only with
 * its drawings.
 */
const ttf = Buffer.from(svg2ttf(await svgFont(), { ts: 0, version: '1.0' }).buffer)
mkdirSync(fromRoot(fonts), { recursive: true })
writeFileSync(fromRoot(`${fonts}/iconfont.ttf`), ttf)
writeFileSync(fromRoot(`${fonts}/iconfont.woff`), ttf2woff(ttf))
writeFileSync(fromRoot(`${fonts}/iconfont.woff2`), await wawoff2.compress(ttf))
copyFileSync(fromRoot('node_modules/@phosphor-icons/core/LICENSE'), fromRoot(`${fonts}/LICENSE`))

/**
 * A browser takes the first format it knows, so the smallest file stands first.
 */
const sources = [['woff2', 'woff2'], ['woff', 'woff'], ['ttf', 'truetype']]
  .map(([ending, format]) => `url('/style/iconfonts/iconfont.${ending}') format('${format}')`)

writeFileSync(fromRoot('src/styles/iconfont.css'), `/* Made by scripts/icons.mjs from scripts/icons.txt. */
@font-face {
  font-family: iconfont;
  src: ${sources.join(',\n    ')};
  font-display: block;
}

.iconfont {
  font-family: iconfont;
  font-size: 16px;
  font-style: normal;
  -webkit-font-smoothing: antialiased;
  -moz-osx-font-smoothing: grayscale;
}
`)

// The doubled backslash writes a single one: code `e600` becomes `content: '\e600'`. It is the
// same hexadecimal text that the font's code points are parsed from.
writeFileSync(fromRoot('src/styles/icons.css'), `/* Made by scripts/icons.mjs from scripts/icons.txt. */
${icons.map(({ name, code }) => `.icon${name}::before { content: '\\${code}' }`).join('\n')}
`)

// The names are wrapped at spaces into lines of at most 110 characters; the written module splits
// them at white space again, so the breaks do not matter.
writeFileSync(fromRoot('src/core/iconNames.ts'), `// Made by scripts/icons.mjs from scripts/icons.txt.

/** The names of the icon font's glyphs; the class of a glyph is "icon" and its name. */
export const iconNames: readonly string[] = \`
${icons.map(icon => icon.name).join(' ').replace(/(.{1,110})( |$)/g, '$1\n')}\`.trim().split(/\\s+/)
`)
console.log(`${icons.length} icons, ${new Set(icons.map(icon => icon.drawing)).size} drawings`)
