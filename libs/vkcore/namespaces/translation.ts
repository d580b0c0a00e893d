export { TranslationMetaDataProvider } from '../definition/translationMetaDataProvider.ts';
export { type TranslationBundleProvider, TranslationService } from '../model/translationService.ts';
export { ICUConversionProvider } from '../util/icuConversionProvider.ts';
