import { computed, ref, shallowRef } from 'vue'
import type { ChartData, ChartKind } from '@/components/chart/chartOption.ts'
import { onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import type { AnalysisReply } from '@/services/home/workbench.ts'
import { type Analysis, GetAnalysisByCatalogId, GetAnalysisCatalog, GetAnalysisExecute } from '@/services/user.ts'
import { amountIn } from '@/utils/tools/numbers.ts'

interface Chart { kind: ChartKind; data: ChartData }

const kinds: Record<string, ChartKind> = {
  BAR: 'column', BAR2: 'column', ORDER: 'column', STACKED_BAR: 'column', PIE: 'pie', FUNNEL: 'funnel',
}

/** Reports that are defined on the server, grouped in catalogues. */
export function useStatistics() {
  const data_statistice = ref<Analysis[]>([])
  const data_statistice_child = ref<Analysis[]>([])
  const statistice = computed(() => [data_statistice.value, data_statistice_child.value] as const)
  const serverData = shallowRef<Chart | null>(null)
  /** There are figures, of a kind that is not drawn here. */
  const isUndrawn = ref(false)

  const DATA_STATISTICE = (catalogues: Analysis[]) => void (data_statistice.value = catalogues)
  const CHILE_STATISTICE = (analyses: Analysis[]) => void (data_statistice_child.value = analyses)

  function DATA_STATISTICE_CONTETN(run: Partial<AnalysisReply>) {
    serverData.value = chartOf(run)
    isUndrawn.value = !serverData.value && !!run.result?.length
  }

  async function STATISTICS(): Promise<true | null> {
    const { success, data, msg } = await GetAnalysisCatalog()
    if (!success) return tell(msg)
    DATA_STATISTICE(data.filter(catalogue => catalogue.name !== 'index'))
    return true
  }

  /** The catalogue that was asked for last. */
  let catalogue = ''

  async function CHILD_STATISTICS({ id }: { id: string }): Promise<true | null> {
    catalogue = id
    CHILE_STATISTICE([])
    const { success, data, msg } = await GetAnalysisByCatalogId(id)
    if (catalogue !== id) return null
    if (!success) return tell(msg)
    CHILE_STATISTICE(data)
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
    DATA_STATISTICE_CONTETN({})
  })

  return {
    data_statistice, data_statistice_child, statistice, serverData, isUndrawn,
    DATA_STATISTICE, CHILE_STATISTICE, DATA_STATISTICE_CONTETN, STATISTICS, CHILD_STATISTICS, BIND_TIME_CHANGE,
  }
}

/** Nothing for a kind that is not drawn here: an older chart under the new name would be a wrong answer. */
function chartOf({ type = '', sName = '', result = [] }: Partial<AnalysisReply>): Chart | null {
  const kind = kinds[type]
  if (!kind || !result.length) return null
  return { kind, data: { categories: result.map(({ name }) => name), series: [{ name: sName, data: result.map(({ value }) => amountIn(value)) }] } }
}
