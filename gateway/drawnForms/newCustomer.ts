/*
 * Draws the form for a new customer, plain fields first and the tab strip last, and takes the
 * strip's child ids and its contents from the one tabs object so that the two cannot disagree.
 */
import { create, createForm, fieldOf, fill } from './compose.ts'

/** The figures of a customer stand in a tab of their own: not everybody may see or fill them. */
export function newCustomer() {
  const form = createForm('新客户', 'Account', { 'label.inline': true })
  const field = fieldOf.bind(null, form, 'Account')
  const tabs = {
    联系方式: [field('phone'), field('c__dizhi', { 'css.w': 24 })],
    经营情况: [field('c__yuangongshu'), field('c__xinyongedu'), field('c__leijichengjiao')],
    备注: [field('c__xuqiu', { 'css.w': 24 }), field('description', { 'css.w': 24 })],
  }
  // Tab ids follow the order of the keys in tabs: 联系方式 becomes f01 and 备注 f03.
  const strip = create('ConfigTabbar', 'Account', {
    'label.show': false,
    'tabbar': Object.entries(tabs).map(([name, fields], index) =>
      ({ name, tid: `f0${index + 1}`, childIds: fields.map(({ gid }) => gid) })),
  })
  fill(strip, Object.values(tabs).flat())
  fill(form, [
    field('accountName', { 'css.w': 24 }),
    field('c__kehujibie', { 'css.w': 8, 'datasource.defaultvalue': '2' }),
    field('c__genjinjieduan', { 'css.w': 8 }),
    field('c__suoshuhangye', { 'css.w': 8 }),
    field('c__diqu'),
    field('shortName'),
    strip,
  ])
  return form
}
