import { whileLoading } from '@/platform/index.ts'
import { DownloadUrl } from '@/services/storedFile.ts'
import { Download } from '@/utils/download.ts'

/** Opens a file that lies beside what a colleague wrote. Where it can be fetched, the server says at that moment. */
export async function openFile({ path, size }: { path: string; size?: string }) {
  const address = await whileLoading('加载中', () => DownloadUrl(path))
  if (address) await Download(address, size)
}
