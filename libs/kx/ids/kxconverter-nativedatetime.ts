export { DateTimeConverterErrors } from '../locale/dates/dateTimeConverterErrors.ts';
export { NativeDateTimeConverter } from '../locale/dates/nativeDateTimeConverter.ts';
export type { NativeDateTimeOptions, ResolvedNativeOptions } from '../locale/dates/options.ts';
export { NativeParserImpl } from '../locale/dates/parse/nativeParser.ts';
export { PatternDateTimeConverter, type PatternDateTimeOptions } from '../locale/dates/patternDateTimeConverter.ts';
export { getPreferencesMergedWithConverterOptions } from '../locale/dates/preferredOptions.ts';
