/*
 * Measures how much compressed code a visitor's browser loads before a shared form can be filled
 * in. The share is set up through plain requests, outside the measured action, so only the visit
 * itself counts.
 */
import { login } from './client.mjs'
import { compressedCode, openUntilUsable } from './measure.mjs'

const customer = '001-100100001'

/** Shares a form as a colleague does; answers the address that leads a visitor there. */
async function shareForm(page) {
  const loginToken = await login(page)
  // Adds the token to each query and hands back the reply's data alone.
  const ask = async (path, query) => (await (await page.request.get(`${path}?${new URLSearchParams({ loginToken, ...query })}`)).json()).data
  const { data } = await ask('/gw/share/GetShareSstting', { entityName: 'Account', formType: 'edit' })
  const [{ id, formtype, operationtype }] = data
  // Valid until late on the day that UTC has 24 hours from now, so the share outlasts the run.
  const validityTime = `${new Date(Date.now() + 86_400_000).toISOString().slice(0, 10)} 23:59:00`
  await ask('/gw/share/GetShareToken', { entityName: 'Account', entityId: customer, outerformId: id, formType: formtype, operationtype, validityTime })
  const { token } = await ask('/gw/sysSetting/GetFormToken', {})
  return `/#/views/share/applets/loadPage?formId=${id}&formToken=${token}&entityId=${customer}`
}

export default [
  {
    name: 'Shared form: compressed code until a visitor can fill it in',
    unit: 'kB',
    aim: 200,
    async ours(page) {
      const address = await shareForm(page)
      return compressedCode(page, () => openUntilUsable(page, address, '.form-field input'))
    },
  },
]
