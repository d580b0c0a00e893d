const texts = '"[^"\\\\]*(?:\\\\.[^"\\\\]*)*"';
const textOrNumber = new RegExp(`${texts}|-?\\d+(?:\\.\\d+)?(?:[eE][+-]?\\d+)?`, 'gs');

/**
 * Reads JSON, but gives whole numbers as texts that are too large for a number. They are keys, and rounded two records with
 * neighbouring ones would become one.
 */
export function parseExactly(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  return JSON.parse(
    text.replace(textOrNumber, (part) =>
      /^-?\d{16,}$/.test(part) && !Number.isSafeInteger(Number(part)) ? `"${part}"` : part,
    ),
  );
}
