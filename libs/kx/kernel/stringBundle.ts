/** Texts by key, in groups that may hold further groups. */
export interface StringGroup {
  [key: string]: string | StringGroup;
}
