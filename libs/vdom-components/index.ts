export * from './environment/index.ts';
export * from './layer/index.ts';
// The texts themselves stand in a module of their own, which pages without these components need not load.
export { bundleLocales } from './translationBundle/locales.ts';
export { matchTranslationBundle } from './translationBundle/match.ts';
