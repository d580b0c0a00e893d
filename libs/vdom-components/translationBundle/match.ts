/** The first of the requested locales that has a bundle, of its own or one of a wider locale: "de" for "de-AT". */
export function matchTranslationBundle(requested: readonly string[], supported: ReadonlySet<string>): string | null {
  for (const locale of requested) {
    for (let parts = locale.split('-'); parts.length > 0; parts = parts.slice(0, -1)) {
      const tag = parts.join('-');
      if (supported.has(tag)) return tag;
    }
  }
  return null;
}
