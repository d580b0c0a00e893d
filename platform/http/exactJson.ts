const textPattern = '"[^"\\\\]*(?:\\\\.[^"\\\\]*)*"';
const textOrNumberPattern = new RegExp(`${textPattern}|-?\\d+(?:\\.\\d+)?(?:[eE][+-]?\\d+)?`, 'gs');

/** Whether the text is a whole number that would lose digits if it were converted to a number. */
export const isLongNumber = (text: string): boolean => /^-?\d{16,}$/.test(text) && !Number.isSafeInteger(Number(text));

/**
 * Parses JSON, but returns whole numbers as texts if they are too large for JavaScript. Such numbers are keys, and
 * rounding would give two records the same key.
 */
export function parseExactly(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  return JSON.parse(text.replace(textOrNumberPattern, (part) => (isLongNumber(part) ? `"${part}"` : part)));
}
