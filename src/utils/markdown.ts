import DOMPurify from 'dompurify'
import MarkdownIt from 'markdown-it'
import { presentCredentials } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'

const reader = new MarkdownIt({ breaks: true, linkify: true })
const { image } = reader.renderer.rules

/**
 * Answers repeat what colleagues wrote into records. A picture from anywhere else could carry data out in its address as
 * soon as it is shown; as a link it waits for the user.
 */
reader.renderer.rules.image = (tokens, index, options, env, self) => {
  const picture = tokens[index]!
  const address = String(picture.attrGet('src'))
  if (isOurs(address)) return image!(tokens, index, options, env, self)
  const { escapeHtml } = reader.utils
  return `<a href="${escapeHtml(address)}">${escapeHtml(picture.content || address)}</a>`
}

function isOurs(address: string): boolean {
  const { imgBucketDomain = '', fileBucketDomain = '' } = storage.get('userinfo') ?? {}
  const stores = [location.origin, presentCredentials().address, imgBucketDomain, fileBucketDomain]
  const whole = (text: string) => URL.canParse(text, location.href) ? new URL(text, location.href).href : ''
  return stores.some(store => store && whole(address).startsWith(whole(store)))
}

export const markdown = (text: string) => DOMPurify.sanitize(reader.render(text))
