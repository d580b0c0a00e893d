/** Converts a locale such as "pt_BR" to the notation that `Intl` accepts. */
export function languageTag(locale: string): string {
  return locale.replaceAll('_', '-');
}
