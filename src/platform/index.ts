export * from './dialogs.ts'
export * from './events.ts'
export * from './files.ts'
export * from './http.ts'
export * from './messenger.ts'
export * from './pages/index.ts'
export * from './phone.ts'
export { default as PopUp } from './PopUp.vue'
export * from './position.ts'
export * from './push.ts'
export {
  actionSheet, type DateOptions, type DatePrecision, type ModalOptions, pickDate, type PickOptions, previewPictures, prompt,
  type PromptOptions, type SheetAction, singlePullDown,
} from './questions/index.ts'
export * from './sandbox.ts'
export * from './splash.ts'
export * from './storage.ts'
export * from './system.ts'
