import { get, post } from '@/core/request/service.ts'
import type { Shape } from '@/core/request/shape.ts'

// The organisation's shared documents, and the files that lie on records.

export interface DocumentFolder {
  type: 'folder'
  folderId: string
  folderName: string
  createdBy: string
}

/** A document has no `type`. */
export interface SharedDocument {
  type?: ''
  documentId: string
  documentFileName: string
  /** In bytes. */
  documentFileSize: number
  /** The stored path, as is that of an attachment. */
  documentFileUrl: string
  createdBy: string
  createdOn: string
}

export interface SharedAttachment {
  attachmentId: string
  attachmentFileName: string
  attachmentFileSize: number
  attachmentFileUrl: string
  createdBy: string
  createdOn: string
}

const document: Shape<SharedDocument> = { createdOn: '', documentFileSize: 0 }

/** What lies in a folder, its folders first; the uppermost one has no id. A keyword is looked for below it, too. */
export const getFolder = (folderId: string, keyword: string, firstResult: number, maxResults = 20) =>
  get<(DocumentFolder | SharedDocument)[]>('/gw/document/getFolder', { folderId, keyword, firstResult, maxResults }, [document])

export const getAttachments = (keyword: string, firstResult: number, maxResults = 20) =>
  get<SharedAttachment[]>('/gw/document/getAttachments', { keyword, firstResult, maxResults }, [{ createdOn: '', attachmentFileSize: 0 }])

export const addFolder = (folderId: string, folderName: string) =>
  post<DocumentFolder>('/gw/document/addFolder', { folderId, folderName }, {}, {})

/** Files an upload; `documentFileUrl` is the path under which it was stored. */
export const addDocument = (folderId: string, documentFileName: string, documentFileUrl: string) =>
  post<SharedDocument>('/gw/document/addDocument', { folderId, documentFileName, documentFileUrl }, {}, document)
