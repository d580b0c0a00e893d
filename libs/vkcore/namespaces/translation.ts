export { TranslationMetaDataProvider } from '../definition/translationMetaDataProvider.ts';
export { ICUConversionProvider } from '../util/icuConversionProvider.ts';
