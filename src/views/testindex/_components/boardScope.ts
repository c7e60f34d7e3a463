import type { AnalysisScope } from '@/services/home/workbench.ts'

/** What a board is about: the whole company, or one record, which may still be coming or be missing. */
export type BoardScope = AnalysisScope | undefined | 'coming' | 'missing'
