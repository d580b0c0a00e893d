/** A locale may be written "pt_BR", which `Intl` does not take. */
export function languageTag(locale: string): string {
  return locale.replaceAll('_', '-');
}
