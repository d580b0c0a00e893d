export type { NativeDateTimeOptions, ResolvedNativeOptions } from '../locale/dates/dateOptions.ts';
export { DateTimeConverterErrors } from '../locale/dates/dateTimeConverterErrors.ts';
export { NativeDateTimeConverter } from '../locale/dates/nativeDateTimeConverter.ts';
export { NativeParserImpl } from '../locale/dates/parse/nativeParser.ts';
export { PatternDateTimeConverter, type PatternDateTimeOptions } from '../locale/dates/patternDateTimeConverter.ts';
export { getPreferencesMergedWithConverterOptions } from '../locale/dates/preferredOptions.ts';
