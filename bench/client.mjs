import { rest } from './measure.mjs'

/** Photos are bitmaps. The sample's drawn pictures are documents of their own, and the browser slows down with their number. */
const photo = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
export const usePhotos = page => page.route('/bucket/img/**', route => route.fulfill({ contentType: 'image/png', body: photo }))

export async function signIn(page) {
  await usePhotos(page)
  await page.goto('/#/views/login/login')
  await page.getByLabel('手机号').fill('13800000001')
  await page.getByRole('textbox', { name: '密码' }).fill('Tiv-sample-1')
  // A page that is loaded anew stays signed in.
  await page.getByRole('checkbox', { name: '记住密码' }).press('Space')
  await page.getByRole('checkbox', { name: '同意' }).press('Space')
  // By key: a phone has no pointer that stays over the page, and what lies under it is sought after each change.
  await page.getByRole('button', { name: '登录', exact: true }).press('Enter')
  await page.getByRole('button', { name: '待办' }).waitFor()
  await rest(page)
}

/**
 * Opens a page of the client by its address, as those to compare with are opened. A script of the test's own would do the same,
 * and be measured with it.
 */
export const openPage = (page, route) => page.goto(`/#/${route}`)

/** The token of a sign-in without the client. */
export async function login(page) {
  const query = new URLSearchParams({ mobilePhone: '13800000001', password: 'Tiv-sample-1', organizationId: '1001' })
  const { data } = await (await page.request.get(`/appLogin/login?${query}`)).json()
  return data.loginToken
}

/**
 * Loads a page to compare with, and lets it rest as the client does before it opens a page. Its script draws it when the address
 * changes: what this returns does that. It has the client's icon, which a browser without a memory fetches for each address.
 */
export async function loadReference(page, name, query = {}) {
  await usePhotos(page)
  const loginToken = await login(page)
  const address = `/reference/${name}.html`
  await page.goto(address)
  await rest(page)
  return () => page.goto(`${address}#${new URLSearchParams({ loginToken, ...query })}`)
}
