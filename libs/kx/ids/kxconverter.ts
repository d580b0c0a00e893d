export { Converter, type ConverterLike } from '../locale/converter/converter.ts';
