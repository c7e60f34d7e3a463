import { requestPermissions } from './permissions/index.ts'
import { actionSheet } from '@/platform/index.ts'

export type PermissionVerdict = 'allow' | 'refuse' | 'yj'

/** Asks for the camera (0), or for the phone's pictures and files. */
export async function authority(source: number): Promise<PermissionVerdict> {
  const result = await requestPermissions(source === 0 ? 'CAMERA' : 'WRITE_EXTERNAL_STORAGE')
  return result === 1 ? 'allow' : result === 0 ? 'refuse' : 'yj'
}

/** Camera and album, the album alone, the camera alone. */
export type PhotoSources = 1 | 2 | 3

const sheets: Record<PhotoSources, string[]> = {
  1: ['拍摄', '从手机相册选择'],
  2: ['从手机相册选择'],
  3: ['拍摄'],
}

/** Asks where a picture shall come from; false when the user or the phone thinks better of it. */
export async function func_authority(sources: PhotoSources = 1): Promise<{ type: 'allow'; index: number } | false> {
  const index = await actionSheet(sheets[sources])
  if (index === null) return false
  const isCamera = sources !== 2 && index === 0
  return await authority(isCamera ? 0 : 1) === 'allow' && { type: 'allow', index }
}
