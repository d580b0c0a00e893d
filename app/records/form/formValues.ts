import { util } from 'vkcore';
import { getTextLocale } from '../../i18n/textLocale.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { isEmpty, type Values } from '../../templates/record.ts';

const numericTypes: readonly (string | undefined)[] = ['integer', 'number'];

/** Some attributes store flags as texts, mostly as "Y" and "N", and a few as "true" and "false". */
function toFlagText(isSet: boolean, recordValue: unknown): string {
  if (recordValue === 'true' || recordValue === 'false') return String(isSet);
  return isSet ? 'Y' : 'N';
}

/**
 * Converts the value of an input to the attribute's type. Inputs return numbers as texts, and flags as booleans.
 * Invalid numbers stay unchanged, so that the form can report them. `storedValue` is the record's current value.
 */
export function toRecordValue(value: unknown, attributeType: string | undefined, storedValue: unknown): unknown {
  if (typeof value === 'boolean' && attributeType === 'string') return toFlagText(value, storedValue);
  if (value === '' && attributeType !== 'string') return null;
  if (typeof value !== 'string' || !numericTypes.includes(attributeType)) return value;
  return Number.isFinite(Number(value)) ? util.toExactNumber(value) : value;
}

/** Returns the name of a country with a two-letter code. Other texts stay unchanged. */
const nameCountry = (code: unknown) =>
  typeof code === 'string' && /^[A-Z]{2}$/.test(code)
    ? new Intl.DisplayNames(getTextLocale(), { type: 'region' }).of(code)
    : code;

/**
 * Returns an address as a single line, and as several lines separated by "<BR>". Callers must not insert these as HTML,
 * since the texts aren't escaped.
 */
export function joinAddress(parts: readonly string[], address: Values) {
  const lines = parts
    .filter((part) => part !== 'AddressType')
    .map((part) => (part === 'Country' ? nameCountry(address.Country) : address[part]))
    .filter((value) => !isEmpty(value));
  return { FormattedAddress: lines.join(', '), FormattedMultilineAddress: lines.join('<BR>') };
}

/** Compares moments instead of texts, since inputs and records use different formats. */
const isSameMoment = (value: unknown, recordValue: unknown) =>
  typeof value === 'string' &&
  typeof recordValue === 'string' &&
  [value, recordValue].every((text) => /^\d{4}-\d\d-\d\dT/.test(text)) &&
  Date.parse(value) === Date.parse(recordValue);

/** Returns the values, with the original texts of moments that haven't changed. */
export const keepUnchangedMoments = (values: Values, original: Values): Values =>
  Object.fromEntries(
    Object.entries(values).map(([name, value]) => [name, isSameMoment(value, original[name]) ? original[name] : value]),
  );

/** Value that a field displayed when it was filled, and the value in the record at that time. */
interface Origin {
  readonly shownValue: unknown;
  readonly recordValue: unknown;
}

/** Remembers the original values of fields, so that a change that the user has reverted doesn't count. */
export class FormOrigins {
  readonly #origins = new Map<FormField, Origin>();

  remember(field: FormField, recordValue: unknown): void {
    this.#origins.set(field, { shownValue: field.value.peek(), recordValue });
  }

  originalValueOf(field: FormField): unknown {
    return this.#origins.get(field)?.recordValue;
  }

  /** Returns `value`, or the record's original value if both mean the same. */
  restore(field: FormField, value: unknown): unknown {
    const origin = this.#origins.get(field);
    if (!origin) return value;
    const { shownValue, recordValue } = origin;
    const isSame =
      Object.is(value, shownValue) ||
      Object.is(value, recordValue) ||
      isSameMoment(value, recordValue) ||
      (isEmpty(value) && isEmpty(recordValue));
    return isSame ? recordValue : value;
  }
}
