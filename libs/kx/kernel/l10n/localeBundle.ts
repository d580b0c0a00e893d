/** Texts or data that differ from language to language. */
export interface LocaleBundle<T extends object> {
  /** English, which also serves whatever a locale lacks. */
  readonly root: T;
  /** By language tag, what differs from the more general ones: "pt", "pt-BR", "zh-Hant". */
  readonly locales?: Readonly<Record<string, () => Promise<object>>>;
}

/** The tags that serve a locale, general ones first: zh_TW has zh, zh-Hant, zh-TW and zh-Hant-TW. */
export function tagsFor(locale: string): readonly string[] {
  const { language, script, region } = new Intl.Locale(locale.replaceAll('_', '-')).maximize();
  return [language, `${language}-${script}`, `${language}-${region}`, `${language}-${script}-${region}`];
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function overlay<T extends object>(below: T, above: object): T {
  const joined = { ...below };
  for (const [key, value] of Object.entries(above)) {
    const other: unknown = Reflect.get(joined, key);
    Reflect.set(joined, key, isRecord(value) && isRecord(other) ? overlay(other, value) : value);
  }
  return joined;
}

/** What a bundle holds for a locale, only to be read. */
export async function loadBundle<T extends object>(bundle: LocaleBundle<T>, locale: string): Promise<T> {
  const parts = await Promise.all(tagsFor(locale).map((tag) => bundle.locales?.[tag]?.()));
  return parts.filter((part) => part !== undefined).reduce<T>(overlay, bundle.root);
}
