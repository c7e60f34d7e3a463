/**
 * Opens pages of the built client, each after a fresh start: its files are merged and ordered anew in every build, which the
 * tests, that take them one by one, do not see.
 */
import { chromium } from 'playwright'
import { preview } from 'vite'
import { signIn } from '../bench/client.mjs'
import { findChromium } from './chromium.mjs'

const addresses = [
  'views/testindex/index', 'views/home/index', 'views/agencyCenter/index', 'views/my/my', 'views/news/index',
  'views/universal/home/universal-home?entity=Account&entityName=客户',
  'views/universal/detail/universal-control?entity=SalesOrder&name=销售订单',
]

const server = await preview({ logLevel: 'warn', preview: { port: 0 } })
const browser = await chromium.launch({ executablePath: findChromium() })
const failures = []
try {
  const page = await browser.newPage({ baseURL: `http://127.0.0.1:${server.httpServer.address().port}`, viewport: { width: 375, height: 812 } })
  page.on('console', message => message.text().includes('did not load') && failures.push(message.text()))
  await signIn(page)
  for (const address of addresses) {
    await page.goto(`/#/${address}`)
    await page.reload({ waitUntil: 'networkidle' })
    if (!decodeURI(page.url()).endsWith(address)) failures.push(`${page.url()} opened in place of ${address}`)
  }
  await page.goto('/hybrid/html/index.html')
  await page.getByLabel('请输入您的问题').waitFor().catch(() => failures.push('The chat page beside the client did not open'))
} finally {
  await browser.close()
  await server.close()
}
for (const failure of failures) console.error(failure)
console.log(failures.length ? 'The built client does not open all pages' : 'The built client opens its pages')
process.exit(failures.length ? 1 : 0)
