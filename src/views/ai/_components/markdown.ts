/*
 * Renders markdown to HTML, then passes that HTML through DOMPurify.
 */
import DOMPurify from 'dompurify'
import MarkdownIt from 'markdown-it'

const reader = new MarkdownIt({ breaks: true, linkify: true })

export const markdown = (text: string) => DOMPurify.sanitize(reader.render(text))
