import { english, type ParameterOf, sameEverywhere } from './english.ts';

/** Id of this library's texts in the environment. */
export const componentTextsId = '@corvane/corvanekestrix-preact';

type English = typeof english & typeof sameEverywhere;

/** Texts of this library in one language, as functions that fill in the parameters. */
export type ComponentTexts = {
  readonly [Key in keyof English]: (parameters?: Readonly<Record<ParameterOf<English[Key]>, string>>) => string;
};

const writerOf =
  (text: string) =>
  (parameters: Readonly<Record<string, string>> = {}) =>
    text.replace(/\{(\w+)\}/g, (name, key) => parameters[key] ?? name);

function writeTexts(translation: Readonly<Record<string, string>>): ComponentTexts;
function writeTexts(translation: Readonly<Record<string, string>>): unknown {
  const texts = Object.entries({ ...sameEverywhere, ...translation });
  return Object.fromEntries(texts.map(([key, text]) => [key, writerOf(text)]));
}

const translations = import.meta.glob<Readonly<Record<string, string>>>('./locales/*.ts', { import: 'texts' });

/**
 * Loads the texts of this library for one of `bundleLocales`, or in English for null. Elements that show such texts
 * have to declare this function under `componentTextsId`.
 */
export async function loadComponentTexts(locale: string | null): Promise<ComponentTexts> {
  const load = translations[`./locales/${locale}.ts`];
  return writeTexts(load ? await load() : english);
}
