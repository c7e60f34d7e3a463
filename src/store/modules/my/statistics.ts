import { computed, ref } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import {
  type Analysis, type AnalysisRun, GetAnalysisByCatalogId, GetAnalysisCatalog, GetAnalysisExecute,
} from '@/services/user.ts'

export interface ChartEntry {
  /** Names the drawing surface. */
  id: 'abcd' | 'efgh' | 'ijkl'
  chartType: 'column' | 'pie' | 'funnel'
  opts: ColumnOptions | SliceOptions
}

export interface ColumnOptions {
  categories: string[]
  series: { name: string; data: number[] }[]
}

export interface SliceOptions {
  series: { name: string; data: number }[]
}

const surfaces = { column: 'abcd', pie: 'efgh', funnel: 'ijkl' } as const

const chartTypes: Record<string, ChartEntry['chartType']> = {
  BAR: 'column', BAR2: 'column', ORDER: 'column', STACKED_BAR: 'column', PIE: 'pie', FUNNEL: 'funnel',
}

/** Reports that are defined on the server, grouped in catalogues. */
export function useStatistics() {
  const data_statistice = ref<Analysis[]>([])
  const data_statistice_child = ref<Analysis[]>([])
  const statistice = computed(() => [data_statistice.value, data_statistice_child.value] as const)
  const result = ref<NonNullable<AnalysisRun['result']>>([])
  const serverData = ref<ChartEntry[]>([])

  const DATA_STATISTICE = (catalogues: Analysis[]) => void (data_statistice.value = catalogues)
  const CHILE_STATISTICE = (analyses: Analysis[]) => void (data_statistice_child.value = analyses)

  function DATA_STATISTICE_CONTETN(run: Partial<AnalysisRun>) {
    result.value = run.result ?? []
    serverData.value = chartOf(run)
  }

  async function STATISTICS(): Promise<true | null> {
    const { success, data, msg } = await GetAnalysisCatalog()
    if (!success) return tell(msg)
    DATA_STATISTICE((data ?? []).filter(catalogue => catalogue.name !== 'index'))
    return true
  }

  async function CHILD_STATISTICS({ id }: { id: string }): Promise<true | null> {
    CHILE_STATISTICE([])
    const { success, data, msg } = await GetAnalysisByCatalogId(id)
    if (!success) return tell(msg)
    CHILE_STATISTICE(data ?? [])
    return true
  }

  async function BIND_TIME_CHANGE(analysisId: string): Promise<true | null> {
    const { success, data, msg } = await GetAnalysisExecute(analysisId)
    if (!success) return tell(msg)
    DATA_STATISTICE_CONTETN(data ?? {})
    return true
  }

  onSessionReset(() => {
    DATA_STATISTICE([])
    CHILE_STATISTICE([])
    result.value = []
    serverData.value = []
  })

  return {
    data_statistice, data_statistice_child, statistice, result, serverData,
    DATA_STATISTICE, CHILE_STATISTICE, DATA_STATISTICE_CONTETN, STATISTICS, CHILD_STATISTICS, BIND_TIME_CHANGE,
  }
}

/** Nothing for a kind that is not drawn here: an older chart under the new name would be a wrong answer. */
function chartOf({ type = '', sName = '', result = [] }: Partial<AnalysisRun>): ChartEntry[] {
  const chartType = chartTypes[type]
  if (!chartType) return []
  const opts = chartType === 'column'
    ? { categories: result.map(row => row.name), series: [{ name: sName, data: result.map(row => row.value) }] }
    : { series: result.map(({ name, value }) => ({ name, data: value })) }
  return [{ id: surfaces[chartType], chartType, opts }]
}
