import type { FieldType } from '../fieldType.ts'
import { signedInUser } from '@/core/session.ts'

export default {
  pictures: value => !value || value === '[]' ? [] : value.split('|').map(path => `${signedInUser()?.imgBucketDomain ?? ''}${path}`),
} satisfies FieldType
