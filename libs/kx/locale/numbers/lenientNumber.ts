/** Symbols with which a locale writes numbers, in unified characters. */
export interface ReadingSymbols {
  readonly decimal: string;
  readonly group: string;
  readonly exponential: string;
}

/**
 * Matches the text before a number. This can include the point of an abbreviation, as in "Rs.500", but no comma before
 * digits: it may be a decimal comma, even if the locale doesn't use one.
 */
const noDigits = '(?:[^\\d(.,،-]|[.,،](?!\\d)|(?<=\\p{L})\\.(?=\\d))*';

/**
 * Finds a single number in a text. A minus can be anywhere before it. Excludes texts that may mean another number: with
 * more digits (12x5, 1.2.3), in brackets, or with a minus after the number, except for "12.-".
 */
const loneNumber = new RegExp(
  `^${noDigits}(?:(?<minus>-)${noDigits})?(?<number>(?:\\d+(?:\\.\\d+)?|\\.\\d+)(?:E[-+]?\\d+)?)(?:[.,]-+)?[^\\d-]*$`,
  'u',
);

/** Returns the number in a text, in a form that `Number` can read. Returns an empty text if there is none. */
export function extractNumber(text: string, { decimal, group, exponential }: ReadingSymbols): string {
  const upper = text
    .toUpperCase()
    .replaceAll(exponential.toUpperCase(), 'E')
    .replace(/(?<=\p{L})-(?=\p{L})/gu, '');
  const withoutGroups = (part: string) => (group ? part.replaceAll(group, '') : part);
  // Groups end at the decimal separator: 1.234,5 isn't a number if the point separates decimals.
  const parts = upper.split(decimal);
  const fractionIndex = parts.findLastIndex((part, at) => at > 0 && /^\d/.test(part));
  const plain =
    fractionIndex < 0
      ? withoutGroups(upper)
      : `${withoutGroups(parts.slice(0, fractionIndex).join(decimal))}.${parts.slice(fractionIndex).join(decimal)}`;
  const { minus = '', number = '' } = loneNumber.exec(plain)?.groups ?? {};
  return `${minus}${number}`;
}
