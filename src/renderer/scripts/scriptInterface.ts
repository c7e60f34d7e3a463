import { scriptApi } from './scriptApi.ts'
import { done, fail, missing, wrong } from './scriptResult.ts'
import { scriptStorage } from './scriptStorage.ts'
import { communalModalBox, type ModalBox } from '@/core/globalData.ts'
import { askAt } from '@/form/atPage.ts'
import {
  closePage, hideLoading, navigateTo, type Offered, onceShown, type Page, redirectTo, reLaunch, showLoading, switchTab, toast,
} from '@/platform/index.ts'
import { randomString } from '@/utils/tools/texts.ts'

/** The form that a script belongs to: each open form has an interface of its own. Elements reach scripts as copies. */
export interface ScriptedForm {
  /** By the time that a script opens, asks or closes something, its user may be elsewhere. */
  page: Page
  /** Elements by their id, also those within others. */
  item(id: string): object | undefined
  valueOf(id: string): unknown
  setValue(id: string, value: unknown): void
  setAttribute(id: string, name: string, value: unknown): void
  /** Those that do not stand within others, in their order. */
  ids(): string[]
  /** Puts a copy at a position, else at the end; with `replaces`, in place of what stands there. */
  insert(item: object, position: number | undefined, replaces: boolean): void
  remove(ids: readonly string[]): void
  /** Marks what is wrong with an element; an empty text takes the mark away. */
  showMistake(id: string, message: string): void
  /** What would be sent, once it has passed the form's checks. */
  extract(): Promise<object | undefined>
  /** What scripts may call by name. */
  methods: Record<string, (argument: unknown) => unknown>
}

const ways = { navigateTo, redirectTo, reLaunch, switchTab }

type Callback = (() => void) | undefined

/** All that a company's scripts can do. */
export function scriptInterface(form: ScriptedForm): Offered {
  const withItem = (member: string, id: string, given: object, act: () => unknown) => {
    const wrongCall = missing(member, { id, ...given })
    if (wrongCall) return wrongCall
    return form.item(id) ? done(act()) : fail(`can not find item by:${id}`)
  }
  /** Whoever has left the page cannot agree any more; what they would only read keeps no script waiting. */
  async function ask(box: ModalBox) {
    if (form.page.visible || await askAt(form.page, async () => true, '')) await communalModalBox(box)
    else if (box.showCancel === false) box.confirmCallback?.()
    else box.cancelCallback?.()
  }
  const positionOf = (position: unknown) => typeof position === 'number' && position <= form.ids().length ? position : undefined

  return {
    $loading(show = false, title = '请求中') {
      if (show) showLoading(title as string)
      else hideLoading()
      return done()
    },
    $confirm(title: string, content = '', confirm: Callback = undefined, cancel: Callback = undefined, labels: { cancel?: string; affirm?: string } = {}) {
      void ask({
        title, content, cancelText: labels.cancel || '取消', confirmText: labels.affirm || '确认',
        confirmCallback: confirm, cancelCallback: cancel,
      })
    },
    $dialogue(title: string, content = '', confirm: Callback = undefined, confirmText = '') {
      void ask({ title, content, showCancel: false, confirmText: confirmText || '知道了', confirmCallback: confirm })
    },
    $msg: (icon = '', title = '', duration = 1500) => toast(title, duration, icon === 'success' ? 'success' : 'text'),
    $page: {
      open(mode: keyof typeof ways, page = '', query: Record<string, string> = {}) {
        if (!Object.hasOwn(ways, mode)) return wrong('$page.open', 'not match param', 'mode')
        if (!page) return wrong('$page.open', 'miss param', 'url')
        onceShown(form.page, () => ways[mode]({ path: `/views/${page}`, query: mode === 'switchTab' ? {} : query }))
        return undefined
      },
      close: () => closePage(form.page),
    },
    $getPageMethod: (name: string, argument: unknown) => Object.hasOwn(form.methods, name) ? form.methods[name]!(argument) : undefined,
    ...scriptStorage,
    ...scriptApi,
    $form: {
      getItemByID: (id: string) => withItem('$form.getItemByID', id, {}, () => form.item(id)),
      getItemValueByID: (id: string) => withItem('$form.getItemValueByID', id, {}, () => form.valueOf(id)),
      setItemValueByID(id: string, value: unknown) {
        if (value === '') return withItem('$form.setItemValueByID', id, {}, () => form.setValue(id, value))
        return withItem('$form.setItemValueByID', id, { value }, () => form.setValue(id, value))
      },
      setItemAttributeStrong: (id: string, key: string, value: unknown) =>
        withItem('$form.setItemAttributeStrong', id, { key, ...value === '' ? {} : { value } }, () => form.setAttribute(id, key, value)),
      pasteItemByID: (id: string, position: unknown) => id && !form.ids().includes(id)
        ? fail(`can not find item by:${id}`)
        : withItem('$form.pasteItemByID', id, {}, () => form.insert(renamed(form.item(id)!), positionOf(position), false)),
      replaceItemByID(item: object | undefined, position: unknown) {
        if (!item) return wrong('$form.replaceItemByID', 'miss param', 'id')
        form.insert(item, positionOf(position), true)
        return done()
      },
      getIDSOnRoot: () => done(form.ids()),
      delItemsByIDS(ids: string[]) {
        form.remove(ids)
        return done()
      },
      validateRule(id: string, way = 'border', message = '', cleared = false) {
        if (!id) return fail('miss id')
        if (!form.item(id)) {
          void communalModalBox({ title: '获取"组件信息"失败', content: `can not find item by:${id}`, showCancel: false, confirmText: '知道了' })
        } else if (way === 'popup' && !cleared) toast(message)
        else form.showMistake(id, cleared ? '' : message)
        return undefined
      },
      extractFormData: () => form.extract(),
    },
  }
}

/** A copy of an element under ids of its own, as are those within it. */
function renamed(item: object): object {
  const copy = JSON.parse(JSON.stringify(item)) as object
  const visit = (part: unknown) => {
    if (typeof part !== 'object' || part === null) return
    if ('sign_id' in part) part.sign_id = `${'tagIcon' in part ? part.tagIcon : ''}-${randomString(16)}`
    Object.values(part).forEach(visit)
  }
  visit(copy)
  return copy
}
