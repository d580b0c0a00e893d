import { toInstant } from './dates.ts';

/** Values of a record or child item by attribute name, including its child collections. */
export type RecordValues = Record<string, unknown>;

export interface ChildCollection {
  items: RecordValues[];
  count?: number;
  hasMore?: boolean;
  limit?: number;
  offset?: number;
  /** True if the collection contains only some values of one item, which the search service returns with a record. */
  isExcerpt?: boolean;
}

export function isChildCollection(value: unknown): value is ChildCollection {
  return typeof value === 'object' && value !== null && Array.isArray((value as Partial<ChildCollection>).items);
}

/** Converts a value to text without the differences that servers introduce when they store it. */
function toComparableText(value: unknown): string {
  const text = String(value ?? '');
  const number = toInstant(text) || Number(text || Number.NaN);
  // Larger numbers, such as long keys, would be rounded, so that different ones could become equal.
  if (Math.abs(number) <= Number.MAX_SAFE_INTEGER) return String(number);
  return text
    .normalize()
    .toLowerCase()
    .replace(/^https?:\/\//, '')
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '');
}

/** Returns a phone number's digits without a leading zero. Undefined for other values. */
const findPhoneDigits = (value: unknown) =>
  /^[+(\d][\d\s()/.-]{6,}$/.test(String(value)) ? String(value).replace(/\D/g, '').replace(/^0+/, '') : undefined;

/** Whether the second value is the first one without its country code, or formatted in another way. */
function isSamePhoneNumber(international: unknown, other: unknown): boolean {
  const digits = findPhoneDigits(other);
  return (
    digits !== undefined &&
    /^\+/.test(String(international)) &&
    findPhoneDigits(international)?.endsWith(digits) === true
  );
}

/**
 * Whether the values differ only as far as servers reformat them: case, spaces, punctuation, numbers, times, and the
 * beginnings of web addresses and phone numbers.
 */
export function isSameServerValue(stored: unknown, sent: unknown): boolean {
  if (toComparableText(stored) === toComparableText(sent)) return true;
  return isSamePhoneNumber(stored, sent);
}

/** Returns a web or email address as it's usually written. Undefined for other values. */
const findAddress = (value: unknown) =>
  /^(https?:\/\/|www\.)?[^\s/@]+\.[^\s@]+$|^\S+@\S+$/i.test(String(value))
    ? String(value)
        .toLowerCase()
        .replace(/^https?:\/\//, '')
        .replace(/\/$/, '')
    : undefined;

/** Whether both are the same time, phone number or address, in whatever format. */
export function hasSameMeaning(one: unknown, other: unknown): boolean {
  const address = findAddress(one);
  if (toInstant(one) === toInstant(other) || (address !== undefined && address === findAddress(other))) return true;
  return isSamePhoneNumber(one, other) || isSamePhoneNumber(other, one);
}

/** Parameter values of a query, by parameter ID. */
export type QueryValues = Readonly<Record<string, unknown>>;
