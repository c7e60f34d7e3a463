/*
 * Plays one story through the file page in a browser: a folder name that is taken is refused, a
 * new folder is made and opened, files go into it, and a search from above finds one of them. The
 * steps build on each other, as the uploads go into the folder that was opened before.
 */
import { expect, test } from 'vitest'
import { chooseFiles, openClient, prepareReply } from './client.ts'

test('files are uploaded into the open folder, and every lost one is named', async () => {
  const { screen, shows, text, window } = await openClient('views/file/file')
  const upload = () => screen.getByRole('button', { name: '上传文件' }).click()
  await screen.getByRole('button', { name: '公司制度' }).click()
  await screen.getByRole('button', { name: '新建文件夹' }).click()
  await screen.getByPlaceholder('请输入文件夹名称').fill('人事')
  await screen.getByRole('button', { name: '创建' }).click()
  await shows('文件夹“人事”已存在')
  await expect.element(screen.getByPlaceholder('请输入文件夹名称')).toHaveValue('人事')
  await screen.getByPlaceholder('请输入文件夹名称').fill('行政')
  await screen.getByRole('button', { name: '创建' }).click()
  await screen.getByRole('button', { name: '行政' }).click()
  await shows('这里还没有文件')

  // One refused file does not stop the others: the message joins both lost names with 、 while the
  // text file still appears in the list.
  chooseFiles(window(), '通知.txt', '安装.exe', '清理.bat')
  await upload()
  await shows('安装.exe、清理.bat上传失败')
  await shows('通知.txt\n2B')
  chooseFiles(window(), '纪要.txt')
  await prepareReply({ path: '/gw/document/addDocument', status: 500 })
  await upload()
  await shows('纪要.txt上传失败')

  // The parent's own list lacks the text file, so the search has to look into the folder below to
  // find it.
  await screen.getByRole('button', { name: '返回上一目录' }).click()
  await shows('财务')
  expect(text()).not.toContain('通知.txt')
  await screen.getByRole('searchbox').fill('通知')
  await shows('通知.txt')
})
