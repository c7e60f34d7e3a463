/*
 * Binds the key lookup of translator to the texts in messages.
 */
import { messages } from './messages.ts'
import { translator } from './translator.ts'

export const translate = translator(messages)
