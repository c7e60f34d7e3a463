/*
 * Loads templates by kind and keeps them in `copyWriterObj`, together with the badge, search text
 * and selection of their page. `CACHE_HANDLING` leaves the keeping to `cachingOperations` and then
 * has `COLLECTION` put the page's state beside the templates, so both lie in one object.
 * `GET_COPY_WRITER_DATA` asks the server without that cache. A session reset empties everything.
 */
import { ref } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { toast } from '@/platform/index.ts'
import { GetTemplateList, type TemplateQuery } from '@/services/home/workbench.ts'
import { cachingOperations } from '@/utils/repeatLibrary/caches.ts'

interface TemplateKind { label: string; type: string; choose: boolean }
interface TemplateSource { name: string; type: number; classifyList: readonly TemplateKind[] }

const classifyData: readonly TemplateKind[] = [
  { label: '邀约模板', type: 'e__yyly', choose: true },
  { label: '报名模板', type: 'yymb', choose: false },
]

/**
 * A function, so that a reset gets new source objects and not ones that the page may have changed.
 */
const sources = (): TemplateSource[] => [
  { name: '我的模板', type: 1, classifyList: [] },
  { name: '模板库', type: 0, classifyList: classifyData },
]

/** The templates of invitations, and how their page was left. */
export function useCopyWriter() {
  /** Loaded templates by kind, beside what `COLLECTION` keeps. */
  const copyWriterObj = ref<Record<string, unknown>>({})
  const cornerMark = ref(0)
  const sreachValue = ref('')
  const selectData = ref(sources())

  // Null means a refused request, which the user was told about; an empty array means that there
  // are no templates.
  async function load(query: TemplateQuery): Promise<object[] | null> {
    const { success, data, msg } = await GetTemplateList(query)
    if (success) return data ?? []
    toast(msg)
    return null
  }

  const GET_COPY_WRITER_DATA = async (query: TemplateQuery) => await load(query) ?? []

  /** The templates of a kind, kept once they were loaded; `isSuperaddition` adds the next page to them. */
  async function CACHE_HANDLING(
    { isDirectLoad, isSuperaddition, ...query }: TemplateQuery & { isDirectLoad?: boolean; isSuperaddition?: boolean },
  ): Promise<object[]> {
    const templates = await cachingOperations<object[]>({
      cacheObj: copyWriterObj.value as Record<string, object[]>,
      cacheId: String(query.type),
      // Takes `load` and not `GET_COPY_WRITER_DATA`, whose empty array would hide a failure. The
      // type is a string as the cache's key and a number again in the request.
      load: () => load({ ...query, type: Number(query.type) }),
      isDirectLoad,
      isSuperaddition,
    })
    COLLECTION()
    return templates ?? []
  }

  // Replaces the kept object only; the refs for badge, search text and selection stay as they are.
  const SET_COPY_WRITER_DATA = (kept: Record<string, unknown>) => void (copyWriterObj.value = kept)

  function COLLECTION() {
    Object.assign(copyWriterObj.value, {
      cornerMark: cornerMark.value, sreachValue: sreachValue.value, selectData: selectData.value,
    })
  }

  function EMPTY_COPY_WRITER() {
    copyWriterObj.value = {}
    cornerMark.value = 0
    sreachValue.value = ''
    selectData.value = sources()
  }

  onSessionReset(EMPTY_COPY_WRITER)

  return {
    classifyData, copyWriterObj, cornerMark, sreachValue, selectData,
    GET_COPY_WRITER_DATA, CACHE_HANDLING, SET_COPY_WRITER_DATA, COLLECTION, EMPTY_COPY_WRITER,
  }
}
