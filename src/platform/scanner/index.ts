/*
 * Hands `askPart` a dynamic import, so that the scanner view is not loaded along with this module.
 */
import { askPart } from '../parts.ts'

export const scanCode = ({ album = false } = {}) => askPart<string>(() => import('./ScannerView.vue'), { album })
