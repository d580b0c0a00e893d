/** The names that are there, as the text of a class attribute. */
export function classNames(names: readonly (string | false | 0 | null | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}
