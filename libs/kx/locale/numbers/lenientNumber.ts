/** How a locale writes numbers, in unified characters. */
export interface ReadingSymbols {
  readonly decimal: string;
  readonly group: string;
  readonly exponential: string;
}

/** A word may end in a point, as in "Rs.500", which is no decimal one. */
const noDigits = '(?:[^\\d(.-]|\\.(?!\\d)|(?<=\\p{L})\\.(?=\\d))*';

/**
 * One number among other text. A minus may stand anywhere before it. Not taken are texts that may mean another number
 * than the one found: with further digits (12x5, 1.2.3), in brackets, or with a minus behind, except for "12.-".
 */
const loneNumber = new RegExp(
  `^${noDigits}(?:(?<minus>-)${noDigits})?(?<number>(?:\\d+(?:\\.\\d+)?|\\.\\d+)(?:E[-+]?\\d+)?)(?:[.,]-+)?[^\\d-]*$`,
  'u',
);

/** The number that stands in a text, as a text that reads as one, or an empty one. */
export function extractNumber(text: string, { decimal, group, exponential }: ReadingSymbols): string {
  const upper = text
    .toUpperCase()
    .replaceAll(exponential.toUpperCase(), 'E')
    .replace(/(?<=\p{L})-(?=\p{L})/gu, '');
  const withoutGroups = (part: string) => (group ? part.replaceAll(group, '') : part);
  // Groups end at the decimal separator: 1.234,5 is no number where the point separates decimals.
  const parts = upper.split(decimal);
  const fractionAt = parts.findLastIndex((part, at) => at > 0 && /^\d/.test(part));
  const plain =
    fractionAt < 0
      ? withoutGroups(upper)
      : `${withoutGroups(parts.slice(0, fractionAt).join(decimal))}.${parts.slice(fractionAt).join(decimal)}`;
  const { minus = '', number = '' } = loneNumber.exec(plain)?.groups ?? {};
  return `${minus}${number}`;
}
