export { __getConverterError, __getConverterOptionError } from './converter/converterErrors.ts';
export { _dateTime } from './iso/dateTimeFields.ts';
export { dateToLocalIso, isoToDate, isoToLocalDate } from './iso/isoDate.ts';
export {
  _clearTime,
  _compareISODates,
  _copyTimeOver,
  _getISOStrFormatType,
  _minMaxIsoString,
  _verifyValueMinMax,
} from './iso/isoLimits.ts';
export { getInitials } from './text/initials.ts';
