export * from './event/feed.ts'
export * from './event/items.ts'
export * from './event/lookups.ts'
