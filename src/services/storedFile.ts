import { downloadUrl } from './universal/records.ts'
import { tell } from '@/core/tell.ts'

/** The full address of a stored file, good for a while; null once the user was told why there is none. */
export async function DownloadUrl(path: string, attname = ''): Promise<string | null> {
  const { success, data, msg } = await downloadUrl(path, attname)
  return success ? data.file_full_path : tell(msg)
}
