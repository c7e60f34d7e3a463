import './platform/missing.ts'
import './styles/tokens.css'
import './styles/base.css'
import { createApp } from 'vue'
import { storage } from '@/core/storage.ts'
import { applyThemes } from '@/core/themes.ts'
import { readJson } from '@/utils/readJson.ts'
import ChatView from '@/views/ai/_components/ChatView.vue'

// The conversation with the assistant as a web page of its own, for the user who is signed in to the client.

/** The page's address has its options as JSON, escaped the old way. */
function readModel(): string | undefined {
  const [, options = ''] = /[?&]option=([^&?]*)/.exec(location.href) ?? []
  return readJson<{ apiModel?: string }>(unescape(options))?.apiModel
}

applyThemes()
await storage.open()
createApp(ChatView, { apiModel: readModel() }).mount('#app')
