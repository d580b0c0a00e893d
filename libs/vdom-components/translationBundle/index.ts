export { bundleLocales } from './locales.ts';
export { matchTranslationBundle } from './match.ts';
export { type ComponentTexts, componentTextsId } from './texts.ts';
