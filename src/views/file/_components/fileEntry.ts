/*
 * Brings folders, documents and attachments of the documents service into two common shapes, so
 * that one list can hold them all. `isFolder` tells the two apart: files do not have it.
 */
import type { DocumentFolder, SharedAttachment, SharedDocument } from '@/services/documents.ts'

/** A file of the page, whichever list it comes from. */
export interface FileEntry {
  id: string
  name: string
  /** In bytes. */
  size: number
  /** The stored path. */
  path: string
  createdBy: string
  createdOn: string
}

export interface FolderEntry {
  isFolder: true
  id: string
  name: string
  createdBy: string
}

export type Entry = FileEntry | FolderEntry

export function documentEntry(entry: DocumentFolder | SharedDocument): Entry {
  const { createdBy } = entry
  // A filled `type` marks a folder, which gets no size, path or date. Past this line the entry is
  // a document.
  if (entry.type) return { isFolder: true, id: entry.folderId, name: entry.folderName, createdBy }
  const { documentId: id, documentFileName: name, documentFileSize: size, documentFileUrl: path, createdOn } = entry
  return { id, name, size, path, createdBy, createdOn }
}

export const attachmentEntry = ({
  attachmentId: id, attachmentFileName: name, attachmentFileSize: size, attachmentFileUrl: path, createdBy, createdOn,
}: SharedAttachment): FileEntry => ({ id, name, size, path, createdBy, createdOn })
