/*
 * Checks the values of a form's fields and returns the key of an error message, or undefined if
 * there is nothing to report. `validateField` gives selectors their own check, skips other fields
 * that are read-only, and finds the validator for the rest by their kind. `validateSeries` is
 * separate, since its rules depend on several values of the record at once. The values come from
 * the record, and nothing here changes them.
 */
import { unwrap } from 'kxs/kxobservable';
import type { say } from '../../i18n/forms.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { isEmpty, noChoice, type Values } from '../../templates/record.ts';
import { endsBeforeFirst } from '../../templates/seriesTime.ts';
import { EMAIL_REGEX, URL_REGEX } from '../../vocabulary/patterns.ts';

type TextKey = KeyOf<typeof say>;

/** Treats 0 and false as missing. */
const isMissing = (value: unknown): boolean =>
  Array.isArray(value) ? value.length === 0 : !(typeof value === 'string' ? value.trim() : value);

/**
 * A mandatory field may stay empty if it has a default value expression.
 */
export const isRequired = ({ mandatory, hasDefaultValueExpression }: FormField): boolean =>
  mandatory.value && !hasDefaultValueExpression;

/**
 * Text such as "1,5" becomes NaN and fails. Blank text would become 0 and pass, so missing values
 * must be handled before this.
 */
const isNumber = (value: unknown) => Number.isFinite(Number(value));

export interface ValidationOptions {
  /** True if web addresses without "http" or "www." must be lowercase. */
  readonly isCaseSensitive?: boolean;
}

function isWebAddress(value: string, { isCaseSensitive }: ValidationOptions): boolean {
  const lowerCase = value.toLowerCase();
  if (/^(https?:\/\/|www\.)/.test(lowerCase)) return URL_REGEX.test(lowerCase);
  return URL_REGEX.test(`http://${isCaseSensitive ? value : lowerCase}`);
}

type Validate = (value: unknown, field: FormField, options: ValidationOptions) => TextKey | undefined;

/**
 * In a list of values, `noChoice` counts as missing. In other fields it is ordinary text.
 */
const validateText: Validate = (value, field) =>
  isRequired(field) && (isMissing(value) || (field.isLov && value === noChoice))
    ? 'errorMessages.FIELD_REQUIRED'
    : undefined;

const validateNumber: Validate = (value, field) => {
  // The number 0 is missing here, but the text "0" is a value.
  if (isMissing(value)) return isRequired(field) ? 'errorMessages.FIELD_REQUIRED' : undefined;
  if (!isNumber(value)) return 'errorMessages.VALID_NUMBER';
  // The field's type decides this, not its kind. "2.5" leaves a remainder of 0.5 and is rejected,
  // while "3.0" leaves 0 and passes.
  return unwrap(field.type) === 'integer' && Number(value) % 1 !== 0 ? 'errorMessages.WHOLE_NUMBER' : undefined;
};

const validateUrl: Validate = (value, field, options) => {
  // A missing value in a required field goes on to the pattern as empty text, so this validator
  // has no separate message for it.
  if (isMissing(value) && !isRequired(field)) return undefined;
  return isWebAddress(String(value ?? '').trim(), options) ? undefined : 'errorMessages.VALID_URL';
};

const validateEmail: Validate = (value, field) => {
  if (isMissing(value) && !isRequired(field)) return undefined;
  return EMAIL_REGEX.test(String(value ?? '').trim()) ? undefined : 'errorMessages.VALID_EMAIL';
};

const validateRecipients: Validate = (value, field) => {
  if (isMissing(value)) return isRequired(field) ? 'errorMessages.FIELD_REQUIRED' : undefined;
  // A single address is treated as a list of one. One invalid address is enough to reject the
  // whole value.
  const addresses: readonly unknown[] = Array.isArray(value) ? value : [value];
  return addresses.every((address) => EMAIL_REGEX.test(String(address))) ? undefined : 'errorMessages.VALID_EMAIL';
};

/** Validators by kind of field. Kinds that aren't listed accept every value. */
const validators: Readonly<Record<string, Validate>> = {
  ...Object.fromEntries(
    [
      'text',
      'attachment',
      'textScan',
      'date',
      'dateRelative',
      'dateTime',
      'datetime',
      'selectOne',
      'textSelect',
      'multiLineText',
      'selectMany',
      'selectTag',
      'multiSelectTag',
      'selectOrdered',
      'mobile',
      'phone',
      'location',
    ].map((displayType) => [displayType, validateText]),
  ),
  number: validateNumber,
  currency: validateNumber,
  integer: validateNumber,
  url: validateUrl,
  email: validateEmail,
  multiEmail: validateRecipients,
};

/** Validates the key that a selector writes, not the name that it displays. */
function validateSelector({ mandatory, props }: FormField, values: Values): TextKey | undefined {
  // Without a mapped key there is nothing to look up, and the selector counts as valid.
  const keyName = props.fieldMapping?.[0]?.sourceKey;
  return mandatory.value && keyName && isMissing(values[keyName]) ? 'errorMessages.FIELD_REQUIRED' : undefined;
}

/** Returns the error message for the record's value of a field. Undefined if the value is valid. */
export function validateField(field: FormField, values: Values, options: ValidationOptions = {}): TextKey | undefined {
  // This comes before the read-only test, so a mandatory selector needs its key even if `readonly`
  // is set.
  if (field.displayType.value === 'selector') return validateSelector(field, values);
  if (unwrap(field.readonly)) return undefined;
  return validators[field.rawDisplayType]?.(values[field.name], field, options);
}

/** Returns an error message if a series would have no appointments, or no time between them. */
export function validateSeries({ name, readonly }: FormField, values: Values): TextKey | undefined {
  const { RecurTypeCode: type, RecurNumberOfInstances, RecurEndDate } = values;
  // A series with neither a number of appointments nor an end date is endless, which is allowed.
  // Without this exception, the empty number would fail the test for at least one.
  const isEndless = name === 'RecurNumberOfInstances' && isEmpty(RecurNumberOfInstances) && isEmpty(RecurEndDate);
  const isCount = name === 'RecurFrequency' || name === 'RecurNumberOfInstances';
  if (isEndless || isEmpty(type) || type === noChoice || unwrap(readonly)) return undefined;
  if (name === 'RecurEndDate') return endsBeforeFirst(values) ? 'errorMessages.SERIES_ENDS_TOO_EARLY' : undefined;
  if (!isCount) return undefined;
  // Besides 0, this rejects text that isn't a number, since comparing NaN with 1 gives false.
  return Number(values[name]) >= 1 ? undefined : 'errorMessages.AT_LEAST_ONE';
}

/** Whether the field has no value. Unlike in `isMissing`, 0 and false are values. */
export function isLeftEmpty(field: FormField, values: Values): boolean {
  // A selector is judged by the key that it writes. Other fields, and selectors without a mapped
  // key, are judged by their own name.
  const keyName = field.displayType.value === 'selector' && field.props.fieldMapping?.[0]?.sourceKey;
  return isEmpty(values[keyName || field.name]);
}
