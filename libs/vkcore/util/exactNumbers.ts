import { isLongNumber } from 'platform';

// Record keys can have more digits than a JavaScript number can represent. Parsed responses contain such keys as
// strings.

/**
 * Converts text to the value of a numeric attribute. Returns the text itself if it isn't a number, or if it has too
 * many digits for an exact one.
 */
export function toExactNumber(text: string): number | string {
  const digits = text.trim();
  return isLongNumber(digits) || digits === '' || Number.isNaN(Number(digits)) ? digits : Number(digits);
}

/** Converts a value to a number that can be compared without rounding. NaN if it isn't a number. */
export const toComparableNumber = (value: unknown): number | bigint => {
  const text = String(value).trim();
  return isLongNumber(text) ? BigInt(text) : Number(text);
};

/** Whether the text is a number as written in JSON and in the server's queries. */
export const isNumeral = (text: string): boolean => /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/.test(text);
