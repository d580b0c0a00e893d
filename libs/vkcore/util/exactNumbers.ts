import { isLongNumber } from 'platform';

// Keys of records can have more digits than a number holds. The server's answers are read so that these are texts.

/** The value of an attribute that holds numbers, from a text. One that no number holds stays the text. */
export function toExactNumber(text: string): number | string {
  const digits = text.trim();
  return isLongNumber(digits) || digits === '' || Number.isNaN(Number(digits)) ? digits : Number(digits);
}

/** As `toExactNumber`, to be compared with others of the kind. Not a number when the text is none. */
export const toComparableNumber = (value: unknown): number | bigint => {
  const text = String(value).trim();
  return isLongNumber(text) ? BigInt(text) : Number(text);
};

/** Whether a text is a number in the form in which JSON and the server's queries have it. */
export const isNumeral = (text: string): boolean => /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/.test(text);
