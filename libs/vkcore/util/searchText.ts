import { foldText } from 'platform';

/** The words of a searched text, as they are compared with records. */
export const toSearchWords = (text: string): readonly string[] => foldText(text).split(/\s+/).filter(Boolean);

/**
 * How well a record matches, 0 unless it has each word somewhere: most at the beginning of its name, which is the first text,
 * less elsewhere in it, least in other texts.
 */
export function matchText([name, ...others]: readonly unknown[], words: readonly string[]): number {
  const title = foldText(String(name ?? ''));
  const rest = foldText(others.map((text) => text ?? '').join('\n'));
  const scores = words.map((word) => {
    const place = title.indexOf(word);
    if (place < 0) return Number(rest.includes(word));
    return place > 0 ? 2 : 3;
  });
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0);
}
