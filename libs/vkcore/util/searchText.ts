import { foldText } from 'platform';

/** Splits search text into words, normalized for comparing them with records. */
export const toSearchWords = (text: string): readonly string[] => foldText(text).split(/\s+/).filter(Boolean);

/** Whether a word may be a phone number. It must then also match texts that contain spaces between the digits. */
export const isPhoneNumber = (word: string): boolean => /^\+?\d{5,}$/.test(word);

/**
 * Scores how well a record matches. 0 unless it contains every word. Words at the start of its name (the first text)
 * count most, then those elsewhere in the name, then those in other texts.
 */
export function matchText([name, ...others]: readonly unknown[], words: readonly string[]): number {
  const title = foldText(String(name ?? ''));
  const otherTexts = foldText(others.map((text) => text ?? '').join('\n'));
  const scores = words.map((word) => {
    const index = title.indexOf(word);
    if (index < 0) return Number((isPhoneNumber(word) ? otherTexts.replaceAll(' ', '') : otherTexts).includes(word));
    return index > 0 ? 2 : 3;
  });
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0);
}
