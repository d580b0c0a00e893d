import { english, type ParameterOf, sameEverywhere } from './english.ts';

/** Where the environment keeps the texts of this library. */
export const componentTextsId = '@corvane/corvanekestrix-preact';

type English = typeof english & typeof sameEverywhere;

/** The texts of this library in one language, as functions that fill in what they are given. */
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
 * The texts of this library for one of `bundleLocales`, or in English for null. An element that shows any declares this
 * function under `componentTextsId`.
 */
export async function loadComponentTexts(locale: string | null): Promise<ComponentTexts> {
  const load = translations[`./locales/${locale}.ts`];
  return writeTexts(load ? await load() : english);
}
