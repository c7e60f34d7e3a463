export interface TreeNode {
  id: string
  name: string
  children: TreeNode[]
}

/** Puts rows under their parents. What lies under something unknown stands at the top: nobody sees all of every company. */
export function treeOf(rows: readonly { id: string; name: string; parent: string }[]): TreeNode[] {
  const nodes = new Map(rows.map(({ id, name }) => [id, { id, name, children: [] as TreeNode[] }]))
  const top: TreeNode[] = []
  for (const { id, parent } of rows) (nodes.get(parent)?.children ?? top).push(nodes.get(id)!)
  return top
}
