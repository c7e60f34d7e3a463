/*
 * Gives the page of an item `press`, which checks whether a button may act now and then runs its
 * function from one table. Functions that send something do it through `work`, handing it an act
 * that answers the text to show, or null when it did not succeed. Opinions, rewards and the
 * deletion of anything but a 'Fresh' item only open other pages from here. Because the page may
 * turn to another item during a wait, `edit`, `review` and `writeNext` take hold of theirs before
 * the first await.
 */
import { communalModalBox } from '@/core/globalData.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { askAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { isOutdated, isUnderWay, underWay } from '@/form/lastAct.ts'
import { useSending } from '@/form/sending.ts'
import { actionSheet, currentPage, navigateTo, type Page, toast, usePage, whileLoading } from '@/platform/index.ts'
import { deleteItem, toggleLike } from '@/posts/actions.ts'
import { blankComment, type Comment, postComment } from '@/posts/comments.ts'
import { loadCosts } from '@/posts/costs.ts'
import { createDecision, type Decision, type DecisionFields, decisions, obstacleTo } from '@/posts/decision.ts'
import { readPresent } from '@/posts/feedQuery.ts'
import { type CostLine, type EntryList, entityOf, type Item } from '@/posts/item.ts'
import type { ItemButton } from '@/posts/itemButtons.ts'
import { itemType } from '@/posts/itemType.ts'
import { menusOf } from '@/posts/menus.ts'
import { editItem, writeTodo } from '@/posts/openDraft.ts'
import { saveDraft } from '@/posts/saveDraft.ts'
import { draftOf } from '@/posts/startDraft.ts'
import { recordChanged } from '@/utils/changes.ts'
import { askPeople } from '@/utils/choosePeople.ts'

/**
 * These are functions, not values, so that an action sees the item and costs as they are when it
 * asks, not as they were when the actions were created.
 */
interface Context {
  item(): Item
  /** Absent until they are known. */
  costs(): readonly CostLine[] | undefined
  /** Opens one of the lists under the item. */
  show(list: EntryList): void
  comment(): unknown
  /** Reads the item anew, and tells whether it still has this button. */
  isOffered(button: ItemButton): Promise<boolean>
}

const changing: readonly ItemButton[] = ['edit', 'delete', 'withdraw', 'submit', 'agree', 'refuse', 'reconsider']

/** What the buttons of an item do. `isBusy` while one of them is at work: nobody submits or withdraws an application twice at a time. */
export function createActions({ item, costs, show, comment, isOffered }: Context) {
  const page = usePage()
  const { isBusy, submit: send } = useSending({
    send: (act: () => Promise<string | null>, message: string, _words: string) => whileLoadingAt(page, message, act),
    words: (_act, _message, words) => words,
    done: told => told,
    next() {},
  })
  /** Its `act` answers what the user reads then. By that time, the page may show another item, or none. */
  const work = (act: () => Promise<string | null>, message: string) => send(act, message, item().content)
  // Only applications can be someone else's here: for other kinds this is false, whoever wrote
  // them.
  const isOthers = () => item().kind === 'Approval' && item().createdBy.id !== signedInUser()?.userId

  async function edit() {
    const edited = item()
    if (isOthers()) return tell('你无法修改别人的申请')
    if (edited.kind === 'Approval' && edited.finished === '1') return tell('已经审批完成,无法修改')
    const lines = itemType(edited).hasCosts ? await whileLoading('加载中', () => loadCosts(edited)) : []
    // An empty list of costs still opens the editor. A falsy answer from loadCosts does not, nor
    // does a page that the user has left during the loading.
    if (lines && page.visible) editItem(edited, lines)
  }

  async function remove() {
    const { id, kind } = item()
    if (isOthers()) return tell('你无法删除别人的申请')
    if (kind !== 'Fresh') {
      const name = kind === 'Approval' ? '审批' : '跟进'
      return navigateTo({ path: '/views/universal/detail/_detail/entity-delets', query: { entityId: id, name, entity: entityOf(kind) } })
    }
    if (await communalModalBox({ content: '确定删除吗？' })) await work(async () => await deleteItem(item(), page) && '删除成功', '正在删除')
  }

  // Kept between presses: another try for the same item sends the same comment with its `entry`,
  // and another item gets a new one.
  let mark: Comment | undefined

  /** The reviewer's mark on a report. */
  async function review() {
    const { id, report } = item()
    if (report?.isReviewed) return toast('已批阅')
    const sent = mark = mark?.objectId === id ? mark : { ...blankComment(id, undefined, page), text: '已阅' }
    void sent.entry.begin()
    await work(async () => {
      // A colleague may have reviewed the report since it was shown. Then nothing is posted, but
      // the comments are still opened and the change is announced. A failed reading or posting
      // answers null before either happens.
      const present = await readPresent('Fresh', id, page)
      const isReviewed = !!present?.report?.isReviewed
      if (!present || !isReviewed && !await postComment(sent)) return null
      show('comments')
      recordChanged({ entity: 'Fresh', id, how: 'updated' })
      return isReviewed ? '已批阅' : translate('comment.comment')
    }, '批阅中...')
  }

  async function writeNext() {
    const source = item()
    const { success, data, msg } = await menusOf('Activity')
    if (!success) return tellAt(page, msg)
    const index = await askAt(page, () => actionSheet(data.map(({ menuLabel }) => menuLabel), '待办'), '')
    if (index === null) return
    show('todos')
    writeTodo(source, data[index]!)
  }

  function decide(type: Decision) {
    const [decided, obstacle] = [item(), obstacleTo(item())]
    if (obstacle) return tell(obstacle)
    show('history')
    navigateTo({ path: '/views/communal/opinion', query: { type: String(type), id: decided.id } })
    // This must follow navigateTo, because the current page is now the one for the opinion, and
    // its fields are to be filled. The name hides the outer `page` from here on. Costs that are
    // not known yet leave `seen` unset.
    const page = currentPage.value as Page<DecisionFields>
    if (costs()) page.fields.seen = { item: decided, costs: costs()! }
  }

  async function withdraw() {
    if (!await communalModalBox({ title: '提醒', content: '确定撤回吗?' })) return
    const run = createDecision(item(), 2, page)
    // Only an outcome of exactly true counts as withdrawn; whatever else `run` answers becomes
    // null.
    await work(async () => await run() === true ? decisions[2].done : null, '撤回中...')
  }

  /** A withdrawn application goes to whom its author names now. */
  async function submit() {
    const choice = await askPeople({ lists: ['users'], one: true, title: '审批人' })
    const approver = choice?.chosen[0]
    if (!approver) return
    if (approver.id === signedInUser()?.userId) return tell('不能选择自己')
    // Read after the approver was chosen, since the state may have changed during that time. Only
    // an item whose `finished` is still '2' goes on.
    const submitted = item()
    // By the first of two taps, or on another phone.
    if (submitted.finished !== '2' || isOutdated(submitted)) return tell('申请已提交')
    await work(async () => {
      const lines = await loadCosts(submitted, page)
      // Without costs the draft would be incomplete, so a falsy `lines` ends the act before
      // anything is saved. An empty list passes.
      const outcome = lines && await saveDraft(Object.assign(draftOf(submitted, lines), { page, person: approver }))
      return outcome === true ? '申请已提交' : null
    }, '提交中...')
  }

  // The Record type makes the compiler ask for an action when ItemButton gains a member.
  const actions: Record<ItemButton, () => unknown> = {
    comment, edit, delete: remove, review, todo: writeNext, withdraw, submit,
    like: () => toggleLike(item(), () => show('likes')),
    reward() {
      show('rewards')
      navigateTo({ path: '/views/communal/reward', query: { id: item().id, entity: item().kind } })
    },
    agree: () => decide(1),
    refuse: () => decide('-1'),
    reconsider: () => decide(3),
  }

  /** Whoever changes the item again at once first sees what became of it. */
  async function press(button: ItemButton) {
    if (changing.includes(button)) {
      if (isBusy.value || isUnderWay(item())) return tell(underWay)
      // An outdated item is read anew first, and the press goes on only if the button is still
      // offered. The action then calls `item()` itself and so works on what the page holds after
      // that reading.
      if (isOutdated(item()) && !await whileLoading('加载中', () => isOffered(button))) return
    }
    actions[button]()
  }
  return { press, isBusy }
}
