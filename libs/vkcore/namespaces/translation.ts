export { ICUConversionProvider } from '../util/icuConversionProvider.ts';
