import { createApp, h } from 'vue'

/** Lets the user choose one of a few things; null when nothing was chosen. */
export async function actionSheet(items: readonly string[]): Promise<number | null> {
  const { default: ActionSheet } = await import('./ActionSheet.vue')
  return new Promise(resolve => {
    let chosen: number | null = null
    const sheet = createApp(() => h(ActionSheet, {
      items,
      onChoose: index => { chosen = index },
      onClosed: () => {
        sheet.unmount()
        resolve(chosen)
      },
    }))
    sheet.mount(document.createElement('div'))
  })
}
