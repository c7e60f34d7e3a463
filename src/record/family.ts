/** What differs between the kinds of records that the engine shows and edits. */
export interface RecordFamily {
  routes: { detail: string; form: string }
}
