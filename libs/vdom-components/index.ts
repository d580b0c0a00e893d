export * from './environment/index.ts';
export * from './layer/index.ts';
// The texts are in a separate module, so that pages without these components don't load them.
export { bundleLocales } from './translationBundle/locales.ts';
export { matchTranslationBundle } from './translationBundle/match.ts';
