export {
  DateTimeConverter,
  type DateTimeOptions,
  IntlDateTimeConverter,
  type ResolvedDateTimeOptions,
} from '../locale/dates/intlDateTimeConverter.ts';
export { CrvDateTimeConverter, type RelativeOptions } from '../locale/dates/relative/crvDateTimeConverter.ts';
