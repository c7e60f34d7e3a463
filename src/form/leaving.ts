import { onScopeDispose, type Ref, watch } from 'vue'
import { outbox } from './outbox.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { navigateBack, onBackPress, questionThatSays, usePage } from '@/platform/index.ts'

export type Way = Parameters<Parameters<typeof onBackPress>[0]>[0] | 'reload'

export function askBeforeLeaving(asks: (by: Way) => boolean, isBusy: Readonly<Ref<boolean>>) {
  const page = usePage()
  /** Whether to leave while something is on its way: once that has ended, nobody has to say. */
  let asked: string | undefined
  const withdraw = () => { if (asked) questionThatSays(asked)?.answer() }
  watch(isBusy, withdraw)

  onBackPress(by => {
    if (!asks(by)) return false
    const sent = [...outbox].filter(entry => entry.page === page && !entry.isToldMissing)
    // What is on its way to the server cannot be held back. Whoever believes that nothing is stored would type it all again.
    const content = isBusy.value ? '内容正在提交，返回后会继续。如果没有成功，需要重新填写'
      : sent.some(({ id }) => id === undefined) ? '内容可能已经保存，返回后会继续核对'
      : sent.length ? '之前提交的内容已经保存，但还没有全部完成。留在此页再次提交即可完成' : '返回后信息不保存'
    asked = isBusy.value ? content : undefined
    void communalModalBox({ title: '温馨提示', content }).then(leaves => {
      asked = undefined
      if (leaves && page.visible) navigateBack()
    })
    return true
  })

  const holdBack = (event: BeforeUnloadEvent) => { if (isBusy.value || page.opened && asks('reload')) event.preventDefault() }
  addEventListener('beforeunload', holdBack)
  onScopeDispose(() => {
    removeEventListener('beforeunload', holdBack)
    withdraw()
  })
}
