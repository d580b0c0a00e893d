/** Texts or data that depend on the language. */
export interface LocaleBundle<T extends object> {
  /** English. Also used for everything that a locale lacks. */
  readonly root: T;
  /** Differences from the more general locales, by language tag: "pt", "pt-BR", "zh-Hant". */
  readonly locales?: Readonly<Record<string, () => Promise<object>>>;
}

/**
 * Returns the language tags that apply to a locale, general ones first. For zh_TW: zh, zh-Hant, zh-TW and zh-Hant-TW.
 */
export function tagsFor(locale: string): readonly string[] {
  const { language, script, region } = new Intl.Locale(locale.replaceAll('_', '-')).maximize();
  return [language, `${language}-${script}`, `${language}-${region}`, `${language}-${script}-${region}`];
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function merge<T extends object>(general: T, specific: object): T {
  const merged = { ...general };
  for (const [key, value] of Object.entries(specific)) {
    const generalValue: unknown = Reflect.get(merged, key);
    Reflect.set(merged, key, isRecord(value) && isRecord(generalValue) ? merge(generalValue, value) : value);
  }
  return merged;
}

/** Loads the content of a bundle for a locale. Callers must not modify it. */
export async function loadBundle<T extends object>(bundle: LocaleBundle<T>, locale: string): Promise<T> {
  const parts = await Promise.all(tagsFor(locale).map((tag) => bundle.locales?.[tag]?.()));
  return parts.filter((part) => part !== undefined).reduce<T>(merge, bundle.root);
}
