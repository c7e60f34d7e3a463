import type { UploadParams } from '@/services/upload.ts'

/** Where a picked picture goes, and whether it got there. */
export type PictureUpload = UploadParams & { isUploadOkay: boolean }

export interface FileUpload {
  isUploadOkay: boolean
  urlForSave: string
  signature?: string
  valuePath?: string
  fileName?: string
  progress?: number
  type?: string
}

/** False stands for a picture that the server has already. */
export type UploadState = false | PictureUpload | FileUpload
