import { downloadUrl } from './universal/records.ts'

/** The full address of a stored file, good for a while; null when the server gives none. */
export async function DownloadUrl(path: string, attname = ''): Promise<string | null> {
  const { success, data } = await downloadUrl(path, attname)
  return success && data?.file_full_path || null
}
