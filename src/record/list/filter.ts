import { reactive, ref, shallowRef } from 'vue'
import { searches } from '../entity/entities.ts'
import { tell } from '@/core/tell.ts'
import { fieldType } from '@/fields/fieldType.ts'
import { type AppliedFilter, type FilterChoice, nothing } from '@/fields/filters.ts'
import type { SearchField } from '@/services/universal/lists.ts'
import { deepClone } from '@/utils/deepClone.ts'

type Choices = Record<string, FilterChoice>

/** The conditions for the server, and how they read; or the reason why the choices cannot be applied. */
export function applyChoices(fields: readonly SearchField[], choices: Choices): AppliedFilter | string {
  const parts = fields.map(field => ({ field, part: fieldType(field.type).filter!.apply(field, choices[field.name] ?? {}) }))
  // A period without days is told first, wherever it stands.
  const refusals = parts.filter(({ part }) => typeof part === 'string')
  const refusal = refusals.find(({ field }) => fieldType(field.type).filter!.control === 'period') ?? refusals[0]
  if (refusal) return refusal.part as string
  const applied = parts.map(({ part }) => part as AppliedFilter)
  return { conditions: applied.flatMap(({ conditions }) => conditions), labels: applied.flatMap(({ labels }) => labels) }
}

/** Lists are narrowed by some types of fields, and never by the one called "area". */
export const mayNarrow = (name: string, type: string) => name !== 'area' && !!fieldType(type).filter

export type RecordFilter = ReturnType<typeof createFilter>

export function createFilter(entity: string, given?: readonly SearchField[]) {
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  const fields = shallowRef<readonly SearchField[]>([])
  const searched = ref('')
  /** By field. They count once they are confirmed. */
  const choices = ref<Choices>({})
  const applied = shallowRef(nothing)
  let confirmed: Choices = {}

  /**
   * Starts with what was confirmed last; who `isChoosing` already keeps what they have chosen. True when something confirmed no
   * longer counts, because its field is gone.
   */
  async function load(isChoosing = false): Promise<boolean> {
    if (given) {
      fields.value = given
      state.value = 'loaded'
      restore()
      return false
    }
    state.value = 'loading'
    const { success, data } = await searches.lastOf(entity)
    state.value = success ? 'loaded' : 'failed'
    if (!success) return false
    fields.value = data.searchData.filter(({ name, type }) => mayNarrow(name, type))
    searched.value = data.searchFielName.replaceAll(',', '/')
    const unconfirmed = isChoosing ? choices.value : {}
    restore()
    const left = applyChoices(fields.value, choices.value) as AppliedFilter
    const isLess = left.conditions.length < applied.value.conditions.length
    if (isLess) confirm()
    for (const name in choices.value) choices.value[name] = unconfirmed[name] ?? choices.value[name]!
    return isLess
  }

  function restore() {
    choices.value = Object.fromEntries(fields.value.map(({ name }) => [name, deepClone(confirmed[name] ?? {})]))
  }

  function confirm(): true | null {
    const next = applyChoices(fields.value, choices.value)
    if (typeof next === 'string') return tell(next)
    applied.value = next
    confirmed = deepClone(choices.value)
    return true
  }

  function reset() {
    confirmed = {}
    restore()
    return confirm()
  }

  return reactive({ entity, isFixed: !!given, state, fields, searched, choices, applied, load, confirm, reset })
}
