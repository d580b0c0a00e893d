export { bundleLocales } from './locales.ts';
export { matchTranslationBundle } from './match.ts';
export { type ComponentTexts, componentTextsId, loadComponentTexts } from './texts.ts';
