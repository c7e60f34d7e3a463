/*
 * Turns nested literals into flat records that point to their parent, once for product classes and
 * once for areas. The same function builds both definitions, which differ in name, code, separator
 * and content.
 */
import { define, reference, text } from '../engine/model.ts'
import type { Values } from '../engine/values.ts'
import { idOf } from '../organisation/people.ts'

/**
 * An array holds leaves; an object holds names with more below them. An empty array ends a branch.
 */
type Branch = string[] | { [name: string]: Branch }

/** The number of the tree of product classes, among the trees of subjects. */
export const productClasses = '1'

const classes: Branch = {
  驱动控制: ['伺服电机', '变频器', '可编程控制器', '触摸屏'],
  机械传动: ['减速机', '直线模组', '滚珠丝杠', '深沟球轴承'],
  传感检测: ['光电传感器', '接近开关', '工业相机'],
  气动元件: ['气动夹爪', '电磁阀'],
}

const areas: Branch = {
  浙江省: { 杭州市: ['西湖区', '滨江区', '萧山区'], 宁波市: ['海曙区', '鄞州区'] },
  上海市: { 浦东新区: [], 徐汇区: [] },
  江苏省: { 苏州市: ['姑苏区', '吴中区'], 南京市: ['玄武区', '江宁区'] },
  广东省: { 广州市: ['天河区', '黄埔区'], 深圳市: ['南山区', '宝安区'], 佛山市: ['顺德区'] },
  福建省: { 厦门市: ['思明区', '集美区'] },
}

/** Records of trees are called by their whole way from the top. */
export function tree(name: string, label: string, code: string, separator: string, top: Branch) {
  return define({
    name,
    label,
    code,
    id: 'treeId',
    nameField: 'fullName',
    above: 'parentId',
    form: { 基本信息: [text('fullName', '全称'), text('name', '名称'), reference('parentId', '上级', name)] },
    columns: 'fullName',
    search: 'fullName',
    rights: { manager: { sees: 'all', may: [] }, clerk: { sees: 'all', may: [] } },
    records({ oid }) {
      const records: Values[] = []
      // Walks depth first, so a parent is pushed before its children and its id is ready for them.
      // With '.' as separator, 西湖区 gets the full name 浙江省.杭州市.西湖区.
      const add = (branch: Branch, parentId = '', way = '') => {
        const entries = Array.isArray(branch) ? branch.map((leaf): [string, Branch] => [leaf, []]) : Object.entries(branch)
        for (const [name, below] of entries) {
          // The id comes from the position before the push, so a name inserted in the middle
          // shifts the ids of all later records.
          const treeId = idOf(code, oid, records.length)
          records.push({ treeId, name, fullName: way + name, parentId })
          add(below, treeId, way + name + separator)
        }
      }
      add(top)
      return records
    },
  })
}

export const trees = [
  tree('Subject', '产品分类', '013', '>', classes),
  tree('Area', '地区', '014', '.', areas),
]

export const isTree = (entity = '') => trees.some(({ name }) => name === entity)
