/**
 * Composes sample papers when they are asked for: documentAt reads title and kind from the path,
 * and pdf sets title and clauses on one page, counting the offsets that the format needs.
 */
const clauses = [
  '一、产品名称、规格、数量与单价以销售订单明细为准。',
  '二、供方按约定日期送货至需方指定地点，运费由供方承担。',
  '三、需方收货后七日内完成验收，逾期未提出异议视为合格。',
  '四、货款按约定方式结算，逾期每日按未付金额的万分之三计收违约金。',
  '五、整机质保十二个月，人为损坏除外。',
  '六、本合同一式两份，双方盖章后生效。',
]

/** The papers that sample records refer to: `document/采购合同.pdf`, or a text. */
export function documentAt(path: string): string | undefined {
  // Another path or ending leaves kind undefined, and that is then the result.
  const [, title = '', kind] = /^document\/(.+)\.(pdf|txt)$/.exec(path) ?? []
  if (kind === 'pdf') return pdf(title, clauses)
  return kind && `${title}\n\n${clauses.join('\n')}\n`
}

/** One page with a title and lines. Every reader brings its own Chinese font. */
export function pdf(title: string, lines: string[]): string {
  const write = (text: string, size: number, height: number) => {
    // Splits a text by font, as 合同A1 into 合同 and A1. The Chinese encoding wants big-endian UTF-16,
    // while Buffer writes little-endian, hence swap16.
    const runs = (text.match(/[ -~]+|[^ -~]+/g) ?? []).map(run => /[ -~]/.test(run)
      ? `/Latin ${size} Tf <${Buffer.from(run).toString('hex')}> Tj`
      : `/Chinese ${size} Tf <${Buffer.from(run, 'utf16le').swap16().toString('hex')}> Tj`)
    return `BT 64 ${height} Td ${runs.join(' ')} ET`
  }
  const page = [write(title, 22, 740), ...lines.map((line, index) => write(line, 12, 690 - index * 24))].join('\n')
  // The position gives the object its number, and references such as 4 0 R rely on it.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</Chinese 5 0 R/Latin 8 0 R>>>>>>',
    `<</Length ${page.length}>>stream\n${page}\nendstream`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[6 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/FontDescriptor 7 0 R/DW 1000'
      + '/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>>>',
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 6/FontBBox[-25 -254 1000 880]/ItalicAngle 0/Ascent 880'
      + '/Descent -120/CapHeight 880/StemV 93>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  let content = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    // Counts characters, which equal bytes only because the texts are written as hex and all else
    // is ASCII.
    const place = content.length
    content += `${index + 1} 0 obj\n${object}\nendobj\n`
    // An entry must be exactly 20 bytes long, including the space before the line break.
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  return `${content}xref\n0 ${places.length + 1}\n0000000000 65535 f \n${places.join('')}`
    + `trailer\n<</Size ${places.length + 1}/Root 1 0 R>>\nstartxref\n${content.length}\n%%EOF\n`
}
