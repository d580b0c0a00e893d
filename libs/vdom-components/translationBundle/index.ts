export { bundleLocales } from './locales.ts';
export { matchTranslationBundle } from './match.ts';
