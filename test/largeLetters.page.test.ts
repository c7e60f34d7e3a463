/*
 * Opens a row of pages in a phone-sized window, enlarges their letters and expects no text that is
 * clipped or covered. Each visible text becomes flat boxes, one per line, which the clipping
 * elements around it cut down step by step. What remains is compared with the boxes of texts found
 * earlier in the same layer. The list of complaints must become empty for every page and size.
 */
import { expect, onTestFinished, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { openClient } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'

interface Text {
  words: string
  box: DOMRect
  /** What floats may cover what lies below it. */
  layer: Element
}

/**
 * The overlap of two boxes. Apart from each other, they give a negative size: spans 0 to 10 and 15
 * to 25 have the width 10 - 15 = -5, which isSeen rejects.
 */
const meet = (one: DOMRect, other: DOMRect) => {
  const [left, top] = [Math.max(one.left, other.left), Math.max(one.top, other.top)]
  return new DOMRect(left, top, Math.min(one.right, other.right) - left, Math.min(one.bottom, other.bottom) - top)
}
const isSeen = ({ width, height }: DOMRect) => width > 2 && height > 2

/** Texts of the present page that are cut off, or lie over one another. */
function spoiltTexts(phone: Window): string[] {
  const { document, getComputedStyle } = phone as Window & typeof globalThis
  const page = document.querySelector('.page:not([aria-hidden])')!
  const walker = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  const [spoilt, texts]: [string[], Text[]] = [[], []]
  while (walker.nextNode()) {
    const { textContent, parentElement } = walker.currentNode
    const words = textContent!.trim()
    if (!words || !parentElement!.checkVisibility({ visibilityProperty: true, opacityProperty: true })) continue
    const range = document.createRange()
    range.selectNodeContents(walker.currentNode)
    // Between the lines, letters have room of their own.
    let boxes = [...range.getClientRects()].map(({ x, y, width, height }) => new DOMRect(x, y + height / 4, width, height / 2))
    let layer = page
    for (let around: Element = parentElement!; around !== page; around = around.parentElement!) {
      const { overflowX, overflowY, position } = getComputedStyle(around)
      // The innermost positioned element wins; once it is found, outer ones no longer change the
      // layer.
      if (layer === page && ['absolute', 'fixed', 'sticky'].includes(position)) layer = around
      if (overflowX === 'visible' && overflowY === 'visible') continue
      const frame = around.getBoundingClientRect()
      const shown = boxes.map(box => meet(box, frame))
      // Along an axis with overflow auto the user can scroll, so a loss there is no cut. A box
      // wholly outside the frame is not reported either, but dropped below.
      const isCut = shown.some((box, index) => isSeen(box) && (overflowX !== 'auto' && box.width < boxes[index]!.width - 1
        || overflowY !== 'auto' && box.height < boxes[index]!.height - 1))
      if (isCut) spoilt.push(`${words} is cut`)
      boxes = shown.filter(isSeen)
    }
    for (const box of boxes) {
      const other = texts.find(text => text.layer === layer && isSeen(meet(text.box, box)))
      if (other) spoilt.push(`${words} lies over ${other.words}`)
    }
    // Added after the comparison, so lines of one text are not held against each other.
    texts.push(...boxes.map(box => ({ words, box, layer })))
  }
  return spoilt
}

test('with letters of 150 and 200 %, texts are neither cut nor lie over one another', async () => {
  // Only phones know this setting.
  await cdp().send('Emulation.setDeviceMetricsOverride', { width: 375, height: 812, deviceScaleFactor: 1, mobile: true })
  onTestFinished(async () => { await cdp().send('Emulation.clearDeviceMetricsOverride') })
  const { shows, window } = await openClient('views/home/index')
  await shows('销售订单')
  // As the fonts of phones, this one has no Chinese letters.
  window().document.documentElement.style.setProperty('--font', 'Arial, sans-serif')
  const { data } = await req_advReferenceList('SalesOrder', 'createdOn', 1, [])
  for (const [address, expected] of [
    ['views/testindex/index', '本月订单金额'],
    ['views/universal/home/universal-home?entity=Account&entityName=客户', '累计成交额'],
    [`views/universal/detail/universal-detail?entity=SalesOrder&entityId=${data.data[0]!.id}&name=销售订单`, '订单金额'],
    ['views/universal/detail/universal-control?entity=SalesOrder&name=销售订单', '下单日期'],
    ['renderer/views/vehicle/Index', '支出日期'],
    ['views/communal/index?pageMarkup=Activity&pageMarkupName=跟进', '完成于'],
    ['views/agencyCenter/index', '订单编号'],
  ] as const) {
    window().location.hash = `#/${address}`
    await shows(expected)
    for (const size of ['150%', '200%']) {
      window().document.body.style.setProperty('-webkit-text-size-adjust', size)
      // Polled, because the layout may need a moment to follow the new size.
      await expect.poll(() => spoiltTexts(window()), { message: `${address} at ${size}` }).toEqual([])
    }
  }
})
