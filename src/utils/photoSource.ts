import { actionSheet } from '@/platform/index.ts'

/** Camera and album, the album alone, the camera alone. */
export type PhotoSources = 1 | 2 | 3

const sheets: Record<PhotoSources, string[]> = {
  1: ['拍摄', '从手机相册选择'],
  2: ['从手机相册选择'],
  3: ['拍摄'],
}

/** Asks where a picture shall come from; false when the user thinks better of it. The browser asks for the permission itself. */
export async function func_authority(sources: PhotoSources = 1): Promise<{ type: 'allow'; index: number } | false> {
  const index = await actionSheet(sheets[sources])
  return index === null ? false : { type: 'allow', index }
}
