const texts = '"[^"\\\\]*(?:\\\\.[^"\\\\]*)*"';
const textOrNumber = new RegExp(`${texts}|-?\\d+(?:\\.\\d+)?(?:[eE][+-]?\\d+)?`, 'gs');

/** Whether these are the digits of a whole number that would lose some as a number. */
export const isLongNumber = (text: string): boolean => /^-?\d{16,}$/.test(text) && !Number.isSafeInteger(Number(text));

/**
 * Reads JSON, but returns whole numbers that are too large for a number as texts. They are keys, and rounded two records
 * with neighbouring ones would become one.
 */
export function parseExactly(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  return JSON.parse(text.replace(textOrNumber, (part) => (isLongNumber(part) ? `"${part}"` : part)));
}
