/*
 * Keeps a library of shared folders for each company, and gathers the files attached to records.
 * The folders form a flat list in shared state, where each points to the one above it, and
 * foldersOf fills that list on first use. Listing, adding a folder and adding a document go
 * through folderOf, which refuses an unknown folder. Attachments are collected afresh from the
 * records on each request. Both listings are cut into pages by pageOf.
 */
import type { DocumentFolder, SharedAttachment, SharedDocument } from '../../src/services/documents.ts'
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { fileSize, filesOf, isStored } from '../engine/objectStore.ts'
import { nameOf } from '../engine/records.ts'
import { reads, rightsOn, visibleRecords } from '../engine/rights.ts'
import { stored } from '../engine/values.ts'
import { entities, entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'

interface Folder {
  id: string
  name: string
  /** The id of the folder that it lies in; the uppermost one lies in none, and its own id is empty. */
  above?: string
  createdBy: string
  documents: SharedDocument[]
}

/**
 * The starting content of a company's library: top folders, the folders within them, and the
 * titles of their documents.
 */
const shelves: Record<string, Record<string, string[]>> = {
  公司制度: { 人事: ['员工手册.pdf', '考勤制度.pdf', '请假流程.txt'], 财务: ['报销制度.pdf', '开票信息.txt'] },
  产品资料: { 说明书: ['伺服电机说明书.pdf', '变频器说明书.pdf'], 报价: ['标准价目表.pdf'] },
  市场推广: { 展会: ['展位布置方案.pdf'] },
}

/** The folders of each company. */
const libraries = state(() => new Map<string, Folder[]>())

function foldersOf(oid: string): Folder[] {
  const known = libraries().get(oid)
  // The library must be kept once made, because its folder ids are random and a new one would not
  // know the ids that clients hold.
  if (known) return known
  const createdBy = '陈思远'
  // Leaving out above makes the uppermost folder with its empty id, while an empty above makes a
  // folder directly below it. So shelf('') is the root and shelf(name, '') a top folder.
  const shelf = (name: string, above?: string, titles: string[] = []): Folder => ({
    id: above === undefined ? '' : crypto.randomUUID(),
    name,
    above,
    createdBy,
    documents: titles.map(title => documentOf(title, `document/${title}`, createdBy)),
  })
  const folders = [shelf(''), ...Object.entries(shelves).flatMap(([name, parts]) => {
    const top = shelf(name, '')
    return [top, ...Object.entries(parts).map(([part, titles]) => shelf(part, top.id, titles))]
  })]
  libraries().set(oid, folders)
  return folders
}

const documentOf = (documentFileName: string, documentFileUrl: string, createdBy: string): SharedDocument => ({
  documentId: crypto.randomUUID(),
  documentFileName,
  documentFileSize: fileSize('file', documentFileUrl),
  documentFileUrl,
  createdBy,
  createdOn: stored(new Date(), 5),
})

const entryOf = ({ id, name, createdBy }: Folder): DocumentFolder =>
  ({ type: 'folder', folderId: id, folderName: name, createdBy })

export const documents: Endpoints = {
  'GET /gw/document/getFolder': ({ query, user }) => {
    const folders = foldersOf(user.oid)
    const keyword = query.keyword ?? ''
    const own = folderOf(user, query.folderId)
    const below = (above: string): Folder[] => folders.filter(folder => folder.above === above)
    // Goes down branch by branch, a folder before its contents. It comes to an end because a new
    // folder has a fresh id and is placed under an existing one, so no circle can arise.
    const deep = (above: string): Folder[] => below(above).flatMap(folder => [folder, ...deep(folder.id)])
    // A keyword searches all levels below the folder; without one, the direct contents are listed.
    const inside = keyword ? deep(own.id) : below(own.id)
    // Folders come before documents and the two are paged as one list, so a page may hold the last
    // folders and the first documents. An empty keyword is part of any name and filters nothing
    // out.
    return pageOf([
      ...inside.filter(({ name }) => name.includes(keyword)).map(entryOf),
      ...[own, ...keyword ? inside : []].flatMap(folder => folder.documents)
        .filter(({ documentFileName }) => documentFileName.includes(keyword)),
    ], query)
  },

  /** The files on the records that the user may see. */
  'GET /gw/document/getAttachments': ({ query, user }) => {
    // Entities guarded by a second password are left out, since this listing does not ask for one.
    const open = [...entities().values()].filter(entity =>
      rightsOn(user, entity).sees !== 'nothing' && !entity.setting?.isSecondPwd && !entity.setting?.isSysSecondPwd)
    const attachments = open.flatMap(entity => {
      // Fields that the user may not read are dropped here, and an entity with none left is
      // skipped before its records are fetched.
      const fields = [...entity.fields.values()].filter(field => field.type === 'attachment' && reads(user, field))
      return fields.length ? visibleRecords(user, entity).flatMap(record => fields.flatMap(field =>
        filesOf(field, record[field.name] ?? '').map(({ path }): SharedAttachment => ({
          attachmentId: `${record[entity.id]}-${path}`,
          attachmentFileName: path.split('/').at(-1)!,
          attachmentFileSize: fileSize('file', path),
          attachmentFileUrl: path,
          createdBy: nameOf(user.oid, entityNamed('User'), record.createdBy!),
          createdOn: record.createdOn!.slice(0, 16),
        })))) : []
    })
    // The filter comes before the paging, so that pages are filled with matching files.
    return pageOf(attachments.filter(({ attachmentFileName }) => attachmentFileName.includes(query.keyword ?? '')), query)
  },

  'POST /gw/document/addFolder': ({ body, user }) => {
    const name = demand(body, 'folderName').trim()
    const above = folderOf(user, body.folderId).id
    const folders = foldersOf(user.oid)
    // Names have to differ within one folder; the same name may be used again elsewhere.
    if (folders.some(folder => folder.above === above && folder.name === name)) throw new Refusal(`文件夹“${name}”已存在`)
    const folder = { id: crypto.randomUUID(), name, above, createdBy: user.profile.userName!, documents: [] }
    folders.push(folder)
    return entryOf(folder)
  },

  'POST /gw/document/addDocument': ({ body, user }) => {
    const [name, path] = [demand(body, 'documentFileName'), demand(body, 'documentFileUrl')]
    // The file itself is uploaded beforehand, and this request merely places it in a folder.
    if (!isStored('file', path)) throw new Refusal(`${name}尚未上传`)
    const document = documentOf(name, path, user.profile.userName!)
    // New documents go to the front, so the latest one is listed first.
    folderOf(user, body.folderId).documents.unshift(document)
    return document
  },
}

/**
 * Leaving out the id means the uppermost folder, whose id is empty. The default applies to
 * undefined alone, so null is refused.
 */
function folderOf(user: User, id: unknown = ''): Folder {
  const folder = foldersOf(user.oid).find(each => each.id === id)
  if (!folder) throw new Refusal('文件夹不存在')
  return folder
}

function pageOf<T>(entries: T[], query: Arguments<string>): T[] {
  const first = Number(query.firstResult || 0)
  // Without parameters the first 20 entries are returned; firstResult 20 gives those from index 20
  // to 39.
  return entries.slice(first, first + Number(query.maxResults || 20))
}
