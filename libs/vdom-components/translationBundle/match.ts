/**
 * Returns the bundle of the first requested locale that has one. It can be that of a more general locale, such as "de"
 * for "de-AT".
 */
export function matchTranslationBundle(requested: readonly string[], supported: ReadonlySet<string>): string | null {
  for (const locale of requested) {
    for (let parts = locale.split('-'); parts.length > 0; parts = parts.slice(0, -1)) {
      const tag = parts.join('-');
      if (supported.has(tag)) return tag;
    }
  }
  return null;
}
