/*
 * Reads the drawn forms through the gateway and the app's own reader, and checks that nothing is
 * lost and that what they refer to exists. `layoutOf` gives both the form as stored and the form
 * as read, and `all` flattens its materials for the checks on names. Further tests apply a clerk's
 * field rights to a form and keep a user's order of the forms.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { type FieldPermission, type FormLayout, type Material, readJsonIntoLayout, readFieldPermission } from
  '../src/material/index.ts'
import { call, signIn } from './testing.ts'

/**
 * Tokens of three sign-ins, empty until `beforeAll` has run.
 */
let [manager, clerk, shop] = ['', '', '']
beforeAll(async () => {
  [manager, clerk, shop] = [await signIn(), await signIn('13800000002'), await signIn('13800000001', '1002')]
})

/**
 * `datajson` is a list whose first element is the form. The reader gets a new JSON text of it, so
 * nothing it does can change `stored`, which the tests compare with.
 */
async function layoutOf(id: string, token = manager) {
  const { data } = await call<{ content: string }>('GET /gw/entity/GetEntityLayoutById', { token, query: { layoutId: id } })
  const [stored] = JSON.parse(data.content).datajson as [FormLayout]
  const { data: read, msg } = readJsonIntoLayout(JSON.stringify([stored]))
  return { stored, form: (read as [FormLayout])[0], msg }
}

const rightsOn = async (entity: string, token: string) =>
  (await call<FieldPermission>('GET /gw/entity/getFieldPrivilegeInfo', { token, query: { entity } })).data

/**
 * Lists the materials at every depth, each before its own children. The container itself is not
 * among them.
 */
const all = (container: FormLayout | Material): Material[] =>
  ('form' in container ? container.form : 'children' in container ? container.children : [])
    .flatMap(material => [material, ...all(material)])

describe('the forms that the company drew', () => {
  test.each(['drawn-payment', 'drawn-order', 'drawn-customer'])('%s is the same after reading', async id => {
    const { stored, form, msg } = await layoutOf(id)
    // Going through JSON leaves plain data, without properties that are undefined, so the
    // comparison is with what would be stored.
    expect(JSON.parse(JSON.stringify(form))).toEqual(stored)
    expect(msg).toBe('')
  })

  test('of the one written by hand, only the element of an unknown kind is gone', async () => {
    const { stored, form, msg } = await layoutOf('drawn-visit')
    const known = stored.form.filter(({ gid }) => gid !== 'voicenote-visit')
    // Exactly one element may be missing, and it has to be at the top level of the form.
    expect(stored.form).toHaveLength(known.length + 1)
    expect(JSON.parse(JSON.stringify(form))).toEqual({ ...stored, form: known })
    expect(msg).toContain('ConfigVoiceNote voicenote-visit')
  })

  // The table is made before anybody has signed in, so it holds functions that fetch the token
  // later; the tokens themselves would still be ''.
  test.each([
    ...['drawn-payment', 'drawn-visit', 'drawn-order', 'drawn-customer'].map(id => [id, () => manager] as const),
    ...['drawn-sale', 'drawn-income', 'drawn-spending', 'drawn-customer'].map(id => [id, () => shop] as const),
  ])('all that %s names exists', async (id, user) => {
    const { form } = await layoutOf(id, user())
    // A data source without an `entityname`, such as a web service, has no fields to look up and
    // is left out.
    const sources = form.datasource.flatMap(source => 'entityname' in source ? source : [])
    const fields = await Promise.all(sources.map(({ entityname }) => rightsOn(entityname, user())))
    // The form's own gid is included, since rules may name the form as well as a material in it.
    const gids = [form, ...all(form)].map(({ gid }) => gid)
    const { rules } = form.bizrule
    const bindings = all(form).flatMap(material =>
      'datasource' in material && 'field' in material.datasource ? material.datasource : [])
    const names = sources.map(({ name }) => name)

    // `arrayContaining` asks that every name in use is among the known ones, not the reverse, so
    // unused sources are fine. The '' stands for a material that is bound to nothing.
    expect(['', ...names]).toEqual(expect.arrayContaining(bindings.map(({ datasource }) => datasource)))
    expect(['', ...fields.flatMap(Object.keys)]).toEqual(expect.arrayContaining(bindings.map(({ field }) => field)))
    expect(['', ...gids]).toEqual(expect.arrayContaining([
      ...bindings.map(({ linkcomponent }) => linkcomponent),
      ...rules.flatMap(({ filters }) => filters.map(({ componentid }) => componentid)),
      ...rules.flatMap(({ actions }) => actions.flatMap(({ values }) => values)),
    ]))
    // Links and rules find materials by gid, so no two may share one.
    expect(new Set(gids).size).toBe(gids.length)
  })

  test('clerks neither see the credit limit of a new customer nor fill in the turnover', async () => {
    const { form } = await layoutOf('drawn-customer', clerk)
    // This changes `form` in place, so the materials have to be looked up afterwards.
    readFieldPermission(form, await rightsOn('Account', clerk), ['show', 'create'])
    const tabs = form.form.find(({ type }) => type === 'ConfigTabbar')!
    // A gid is made of type and field name, as in `select-c__danwei`, so its end is enough to find
    // the field.
    const material = (name: string) => all(tabs).find(({ gid }) => gid.endsWith(name))
    expect(material('c__xinyongedu')).toMatchObject({ visible: false })
    expect(material('c__leijichengjiao')).toMatchObject({ visible: true, datasource: { addmode_behavior: 'readonly' } })
    expect(material('c__yuangongshu')).toMatchObject({ visible: true, datasource: { addmode_behavior: 'editable' } })
  })
})

test('each user keeps an order of the forms', async () => {
  const remembered = (token: string) => call('POST /gw/userrememberlayout/getUserRememberlayout', { token })
  // The clerk's list is still empty at the end, after the manager has saved one, so what is kept
  // belongs to one user.
  expect((await remembered(manager)).data).toEqual([])
  const rememberContext = [{ layoutId: 'drawn-order', layoutName: '下单', layoutIcon: '', state: 1 }]
  await call('POST /gw/userrememberlayout/saveUserRememberlayout', { token: manager, body: { rememberContext } })
  expect((await remembered(manager)).data).toEqual([{ rememberContext }])
  expect((await remembered(clerk)).data).toEqual([])
})
