/*
 * Reads or replaces single fields of an ISO text. `_dateTime` splits the text into numeric parts
 * and a time zone, then either collects the requested fields or writes a new text with the given
 * values. The parts count months from 1, while callers that use numbers count from 0, so
 * `numberOf` and `replace` convert in opposite directions.
 */
import { padZeros } from '../text/digits.ts';
import { _ISO_DATE_REGEXP, getISOStrFormatInfo, type IsoParts, partsToIsoString } from './isoText.ts';

/** Index of each field in the parts of an ISO text. */
const positions = { fullYear: 0, month: 1, date: 2, hours: 3, minutes: 4, seconds: 5, milliseconds: 6 } as const;

type NumberField = keyof typeof positions;
export type DateTimeField = NumberField | 'timeZone';

/** Months start at 0 as numbers, and at 1 as texts. */
export type DateTimeValues = Readonly<Partial<Record<DateTimeField, number | string>>>;

const isList = (
  fieldsOrValues: readonly DateTimeField[] | DateTimeValues,
): fieldsOrValues is readonly DateTimeField[] => Array.isArray(fieldsOrValues);
/**
 * False for "timeZone", which has no position in the parts and is handled separately by the
 * callers.
 */
const isNumberField = (field: string): field is NumberField => Object.hasOwn(positions, field);

/**
 * Pads to the width that the field has in an ISO text: month 1 becomes "01", and 5 milliseconds
 * become "005".
 */
function textOf(parts: Readonly<IsoParts>, field: NumberField): string {
  const width = field === 'fullYear' ? 4 : field === 'milliseconds' ? 3 : 2;
  return padZeros(parts[positions[field]], width);
}

function numberOf(parts: Readonly<IsoParts>, field: NumberField): number {
  return parts[positions[field]] - (field === 'month' ? 1 : 0);
}

function replace(parts: Readonly<IsoParts>, timeZone: string, values: DateTimeValues): string {
  const replaced: IsoParts = [...parts];
  for (const [field, value] of Object.entries(values)) {
    if (!isNumberField(field)) continue;
    // Only a month given as a number is shifted: 11 becomes 12, but "11" stays 11.
    replaced[positions[field]] = Number(value) + (field === 'month' && typeof value === 'number' ? 1 : 0);
  }
  // The text keeps its own time zone unless the values contain another one. The clock time isn't
  // converted to the new zone.
  return `${partsToIsoString(replaced)}${values.timeZone ?? timeZone}`;
}

/**
 * Returns some fields of an ISO text, as numbers or texts. If values are given instead, returns the text with these
 * values.
 */
export function _dateTime<Field extends NumberField>(
  text: string,
  fields: readonly Field[],
  asNumbers: true,
): Record<Field, number>;
export function _dateTime<Field extends DateTimeField>(
  text: string,
  fields: readonly Field[],
  asNumbers?: false,
): Record<Field, string>;
export function _dateTime(text: string, values: DateTimeValues): string;
export function _dateTime(
  text: string,
  fieldsOrValues: readonly DateTimeField[] | DateTimeValues,
  asNumbers = false,
): string | object {
  if (!text || !fieldsOrValues) throw new Error('Invalid argument invocation');
  if (!_ISO_DATE_REGEXP.test(text)) throw new Error('Unable to capture anything');
  const { isoStrParts, timeZone } = getISOStrFormatInfo(text);
  if (!isList(fieldsOrValues)) return replace(isoStrParts, timeZone, fieldsOrValues);
  // The overloads already exclude this combination, so the check is for callers without type
  // checking. A zone such as "+02:00" has no numeric form here.
  if (asNumbers && fieldsOrValues.includes('timeZone')) throw new Error('Dude you tried to ask timezone to be parsed');
  const read = asNumbers ? numberOf : textOf;
  // Names that aren't fields are left out without an error. The time zone comes last in the
  // result, wherever it is in the list.
  const entries = fieldsOrValues.filter(isNumberField).map((field) => [field, read(isoStrParts, field)]);
  return Object.fromEntries(fieldsOrValues.includes('timeZone') ? [...entries, ['timeZone', timeZone]] : entries);
}
