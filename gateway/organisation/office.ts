/*
 * Builds spreadsheets and text documents as Office Open XML files in memory. The callers' strings
 * are escaped into XML parts, `document` adds the parts that tell a reader what the others are,
 * and `pack` stores everything in a ZIP archive. The path of a part appears as a key, in the
 * content types and in the target of a relation, and these have to agree or the file won't open.
 */
import { crc32 } from 'node:zlib'
import { escapeMarkup } from '../markup.ts'

const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const openFormat = 'http://schemas.openxmlformats.org'
const relations = `${openFormat}/officeDocument/2006/relationships`

/** A spreadsheet with one sheet. */
export const workbook = (rows: string[][]) => document('xl/workbook.xml', 'spreadsheetml.sheet', {
  'xl/workbook.xml': `<workbook xmlns="${openFormat}/spreadsheetml/2006/main" xmlns:r="${relations}">`
    + '<sheets><sheet name="Sheet1" sheetId="1" r:id="r1"/></sheets></workbook>',
  'xl/_rels/workbook.xml.rels': relation('worksheet', 'worksheets/sheet1.xml'),
  'xl/worksheets/sheet1.xml': `<worksheet xmlns="${openFormat}/spreadsheetml/2006/main"><sheetData>`
    + rows.map(cells => `<row>${cells.map(sheetCell).join('')}</row>`).join('')
    + '</sheetData></worksheet>',
}, { 'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet' })

/**
 * Keeps the text inside the cell, so the workbook needs no separate part for shared strings.
 * Numbers are written as text too.
 */
const sheetCell = (text: string) => `<c t="inlineStr"><is><t>${escapeMarkup(text)}</t></is></c>`

/** A text document with a paragraph for each line. */
export const letter = (lines: string[]) => document('word/document.xml', 'wordprocessingml.document', {
  'word/document.xml': `<w:document xmlns:w="${openFormat}/wordprocessingml/2006/main"><w:body>`
    + lines.map(line => `<w:p><w:r><w:t xml:space="preserve">${escapeMarkup(line)}</w:t></w:r></w:p>`).join('')
    + '</w:body></w:document>',
})

/**
 * The id can be fixed because there is one relation to a part; the sheet in `workbook` refers to
 * the same `r1`. The target is relative to the folder that holds `_rels`.
 */
const relation = (kind: string, target: string) => `<Relationships xmlns="${openFormat}/package/2006/relationships">`
  + `<Relationship Id="r1" Type="${relations}/${kind}" Target="${target}"/></Relationships>`

function document(main: string, type: string, parts: Record<string, string>, types: Record<string, string> = {}) {
  // Leaves the quote open: the templates below add the rest of the type and close it.
  const contentType = 'ContentType="application/vnd.openxmlformats-'
  const kinds = Object.entries({ [main]: `${type}.main`, ...types })
    .map(([part, kind]) => `<Override PartName="/${part}" ${contentType}officedocument.${kind}+xml"/>`)
  return pack({
    '[Content_Types].xml': `<Types xmlns="${openFormat}/package/2006/content-types">`
      + `<Default Extension="rels" ${contentType}package.relationships+xml"/>${kinds.join('')}</Types>`,
    '_rels/.rels': relation('officeDocument', main),
    ...parts,
  })
}

/** An archive of uncompressed texts. */
function pack(files: Record<string, string>): Buffer {
  const content: Buffer[] = []
  const directory: Buffer[] = []
  let place = 0
  for (const [name, text] of Object.entries(files)) {
    const data = Buffer.from(head + text)
    // Version, flags, method, time, date, sum, both sizes, length of the name, no more.
    const about = Buffer.alloc(26)
    about.writeUInt16LE(20, 0)
    // The date as ZIP packs it: day 1 plus 32 times month 1, with the year counted from 1980.
    about.writeUInt16LE(33, 8)
    about.writeUInt32LE(crc32(data), 10)
    about.writeUInt32LE(data.length, 14)
    about.writeUInt32LE(data.length, 18)
    // Counts characters where the format wants bytes, which is the same as long as the names of
    // parts are ASCII.
    about.writeUInt16LE(name.length, 22)
    const local = Buffer.concat([Buffer.from('PK\x03\x04'), about, Buffer.from(name), data])
    const entry = Buffer.concat([Buffer.from('PK\x01\x02\x14\0'), about, Buffer.alloc(14), Buffer.from(name)])
    // 6 bytes, the 26 shared with the local header and 14 more make 46 before the name; the offset
    // of the local header fills the last four.
    entry.writeUInt32LE(place, 42)
    content.push(local)
    directory.push(entry)
    place += local.length
  }
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06')
  end.writeUInt16LE(directory.length, 8)
  end.writeUInt16LE(directory.length, 10)
  end.writeUInt32LE(Buffer.concat(directory).length, 12)
  end.writeUInt32LE(place, 16)
  return Buffer.concat([...content, ...directory, end])
}
