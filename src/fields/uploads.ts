import { reactive } from 'vue'
import type { FieldFile } from './control.ts'
import { type PickedFile, pickFiles, pickPictures, toast } from '@/platform/index.ts'
import { uploadFile } from '@/services/upload.ts'
import { fileNameOf } from '@/utils/fileName.ts'
import { authority, func_authority, type PhotoSources } from '@/utils/photoSource.ts'

/** Pictures of the user's choice, already on their way to the store. */
export async function addPictures({ camera = true, album = true, most = Infinity } = {}): Promise<FieldFile[]> {
  const sources: PhotoSources | null = camera ? album ? 1 : 3 : album ? 2 : null
  if (!sources) toast('不能上传图片')
  const source = sources && await func_authority(sources)
  if (!source) return []
  const pictures = await pickPictures({ camera: camera && source.index === 0, several: true })
  if (pictures.length > most) toast(`图片单次最多 ${most} 张`)
  return pictures.slice(0, most).map(picture => startUpload(picture, true))
}

/** The same for files of any kind. */
export async function addFiles(): Promise<FieldFile[]> {
  const files = await authority(1) === 'allow' ? await pickFiles() : []
  return files.map(file => startUpload(file, false))
}

/** A file that lies on the phone, on its way to the store. */
export function startUpload({ path, size }: Pick<PickedFile, 'path' | 'size'>, isPicture: boolean): FieldFile {
  const file = reactive<FieldFile>({ address: path, path: '', size: String(size) })
  void upload(file, isPicture)
  return file
}

/** Stores a file, also in another try. It knows by itself how that went, wherever it is listed by then. */
export async function upload(file: FieldFile, isPicture: boolean) {
  const { address, size } = file
  file.upload = 'running'
  const { success, data, msg } = await uploadFile({ name: fileNameOf(address), path: address, size: Number(size) }, {
    isImage: isPicture,
    onProgress: percent => { file.progress = percent },
  })
  if (success) file.path = data.urlForSave
  else toast(msg)
  file.upload = success ? undefined : 'failed'
  file.progress = undefined
}
