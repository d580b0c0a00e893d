/** "codePoint" counts an emoji as one character, "codeUnit" as the two code units that it's stored as. */
export type CountBy = 'codePoint' | 'codeUnit';

const surrogatePairs = /[\ud800-\udbff][\udc00-\udfff]/g;

export function calcLength(text: string | null | undefined, countBy: CountBy = 'codeUnit'): number {
  if (!text) return 0;
  return countBy === 'codePoint' ? text.length - (text.match(surrogatePairs)?.length ?? 0) : text.length;
}

/** Truncates a text that is longer than allowed. Never splits a character, so the result can be one unit shorter. */
export function filter(text: string, max: number | null | undefined, countBy: CountBy = 'codeUnit'): string {
  if (max === undefined || max === null) return text;
  if (max < 1) throw new Error(`length filter's max option cannot be less than 1. max option is ${max}`);
  if (calcLength(text, countBy) <= max) return text;
  if (countBy === 'codePoint') return [...text].slice(0, max).join('');
  const cutsPair = (text.codePointAt(max - 1) ?? 0) > 0xffff;
  return text.slice(0, cutsPair ? max - 1 : max);
}
