export { trim, trim as trimNumber } from '../kernel/stringUtils.ts';
export { getGetOption } from './converter/optionReader.ts';
export { getLocaleElementsMainNode, getLocaleElementsMainNodeKey } from './data/mainNode.ts';
export {
  convertISOString,
  dateToLocalIso,
  getTimeStringFromOffset,
  isoToDate,
  isoToLocalDate,
} from './iso/isoDate.ts';
export {
  _getDaysInMonth,
  _ISO_DATE_REGEXP,
  _IsoStrParts,
  _throwInvalidISOStringRange,
  _throwInvalidISOStringSyntax,
  getISOStrFormatInfo,
  partsToIsoString,
} from './iso/isoText.ts';
export { getLatnDigits, numeringSystems, padZeros, trimRightZeros, zeroPad } from './text/digits.ts';
export { getInitials } from './text/initials.ts';
export { matchString } from './text/matchString.ts';
export { formatString, startsWith, toUpper } from './text/plainText.ts';
