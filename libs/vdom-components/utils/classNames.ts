/** Joins the names for a class attribute, except for missing ones. */
export function classNames(names: readonly (string | false | 0 | null | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}
