/*
 * Pages through a small server of 33 messages, one of them without an id, and checks which pages
 * the list asks for and what it shows. The parent keeps the messages that the list reports and
 * renders them in its slot, so their height decides whether there is anything to scroll.
 */
import { expect, test } from 'vitest'
import { createApp, h, ref } from 'vue'
import ScrollUni from './ScrollUni.vue'
import { ResponseData } from '@/core/request/types.ts'

test('messages are paged by their number, and each is shown once', async () => {
  const server = ['a', 'b', '', ...Array.from({ length: 30 }, (_, index) => `m${index}`)].map(msgId => ({ msgId }))
  const asked: unknown[] = []
  const shown = ref<readonly { msgId: string }[]>([])
  async function getListData(request: Record<string, unknown>) {
    asked.push(request.page)
    // A new message arrived since the first page, so that the last one comes again.
    const from = Number(request.page) - (request.page ? 1 : 0)
    // Page 0 gives entries 0 to 19; page 20 starts at 19, so its first message is a repeat.
    return new ResponseData<{ msgId: string }[]>().setData(server.slice(from, from + 20))
  }
  const list = ref<{ refreshChange(): Promise<true> }>()
  document.body.innerHTML = '<div id="phone" style="position: relative; height: 300px"></div>'
  createApp(() => h(ScrollUni<{ msgId: string }>, {
    ref: list, getListData, page_type: 'page_no', params_data: { unread: true },
    onRefreshChange: ({ list: messages }) => { shown.value = messages },
  }, () => shown.value.map(({ msgId }) => h('p', { style: 'height: 90px' }, msgId)))).mount('#phone')

  await list.value!.refreshChange()
  // Twenty came, but the one with the empty id is left out. The next request still says 20, not
  // 19.
  expect(shown.value).toHaveLength(19)
  document.querySelector('.pull-list__scroller')!.scrollTop = 1e6
  await expect.poll(() => document.body.textContent).toContain('全部已加载')
  expect(asked).toEqual([0, 20])
  expect(shown.value.map(({ msgId }) => msgId)).toEqual(server.map(({ msgId }) => msgId).filter(Boolean))
})
