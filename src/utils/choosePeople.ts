import { watch } from 'vue'
import { currentPage, navigateTo, type Page } from '@/platform/index.ts'

/** A user, a business unit or a role; what the id begins with tells which. */
export interface Named {
  id: string
  name: string
}

/** The name of the whole company, which also stands for it in lists of ids. */
export const wholeCompany = '全公司'

export type PeopleList = 'users' | 'units' | 'roles'

export interface PeopleQuestion {
  /** Comes back with the answer, for pages that ask more than once. */
  field?: string
  title?: string
  lists?: readonly PeopleList[]
  ticked?: readonly string[]
  /** The first tap answers: only one is chosen. */
  one?: boolean
  company?: boolean
}

export interface PeopleChoice {
  field?: string
  /** Users, units and roles, in the order of their lists; the whole company comes last. */
  chosen: Named[]
  removed: Named[]
  /** The ids of all users when the whole company was chosen, else empty. */
  everybody: string[]
}

export interface PeopleFields {
  people: PeopleChoice
}

/** The address holds the whole question, so that a reload loses nothing. */
export const choosePeople = ({ lists, ticked, ...question }: PeopleQuestion) => navigateTo({
  path: '/views/universal/detail/_detail/universal-at',
  query: { ...question, lists: lists?.join(), ticked: ticked?.join() || undefined },
})

/** Null when the user came back without an answer. */
export async function askPeople(question: PeopleQuestion): Promise<PeopleChoice | null> {
  const asking = currentPage.value as Page<PeopleFields>
  asking.fields.people = undefined
  choosePeople(question)
  await new Promise<void>(resolve => {
    const stop = watch(() => asking.visible, isBack => {
      if (!isBack) return
      stop()
      resolve()
    })
  })
  return asking.fields.people ?? null
}
