import { onlyOne } from './onlyOne.ts'
import { tell } from '@/core/tell.ts'
import type { Branch, FoundRecord } from '@/fields/control.ts'
import { req_getSubjectDataAll, type SubjectNode } from '@/services/rendererMetadata.ts'

const flat = (nodes: readonly SubjectNode[]): readonly SubjectNode[] => nodes.flatMap(node => [node, ...flat(node.children ?? [])])

/** The categories of one type, level by level; the server sends the whole tree. */
export function subjectsOf(type: string) {
  let tree: readonly SubjectNode[] = []
  return async (parent: string): Promise<Branch[] | null> => {
    if (!parent) {
      const { success, data, msg } = await req_getSubjectDataAll(type)
      if (!success) return tell(msg)
      tree = data
    }
    const level = parent ? flat(tree).find(({ subjectId }) => subjectId === parent)?.children ?? [] : tree
    return level.map(({ subjectId, subjectName }) => ({ id: subjectId, name: subjectName }))
  }
}

/** One of them by its id or name, if there is one; null when nobody can say now. */
export const subjectNamed = (type: string) => async (text: string): Promise<FoundRecord | undefined | null> => {
  const { success, data } = await req_getSubjectDataAll(type)
  const all = success ? flat(data) : []
  const found = all.find(({ subjectId }) => subjectId === text) ?? onlyOne(all.filter(({ label, subjectName }) => [label, subjectName].includes(text)))
  return found ? { id: found.subjectId, name: found.label } : success ? undefined : null
}
