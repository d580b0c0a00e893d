/** "codePoint" takes an emoji for one character, "codeUnit" for the two that its storing takes. */
export type CountBy = 'codePoint' | 'codeUnit';

const surrogates = /[\ud800-\udfff]/g;

export function calcLength(text: string | null | undefined, countBy: CountBy): number {
  if (!text) return 0;
  return countBy === 'codePoint' ? text.length - (text.match(surrogates)?.length ?? 0) / 2 : text.length;
}
