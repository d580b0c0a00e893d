import { foldText } from 'platform';
import type { IBotResponse } from '../contract/botResponse.ts';

interface Word {
  readonly from: number;
  readonly to: number;
  readonly folded: string;
}

const readWords = (text: string): readonly Word[] =>
  [...text.matchAll(/[\p{L}\p{N}](?:[\p{L}\p{N}'’.@&-]*[\p{L}\p{N}])?/gu)].map(({ 0: word, index }) => ({
    from: index,
    to: index + word.length,
    folded: foldText(word).replace(/['’]/g, ''),
  }));

/** Returns for each word of `words` the position of the same word in `others`, or -1. The order of both is kept. */
function align(words: readonly Word[], others: readonly Word[]): readonly number[] {
  const isSame = (row: number, column: number) => words[row]?.folded === others[column]?.folded;
  const lengths = Array.from({ length: words.length + 1 }, () => new Array<number>(others.length + 1).fill(0));
  const lengthAt = (row: number, column: number) => lengths[row]?.[column] ?? 0;
  for (let row = words.length - 1; row >= 0; row--) {
    for (let column = others.length - 1; column >= 0; column--) {
      const length = isSame(row, column)
        ? lengthAt(row + 1, column + 1) + 1
        : Math.max(lengthAt(row + 1, column), lengthAt(row, column + 1));
      lengths[row]?.splice(column, 1, length);
    }
  }
  const positions: number[] = [];
  let column = 0;
  for (let row = 0; row < words.length; row++) {
    while (column < others.length && !isSame(row, column) && lengthAt(row, column + 1) === lengthAt(row, column))
      column++;
    const isFound = isSame(row, column) && lengthAt(row, column) > lengthAt(row + 1, column);
    positions.push(isFound ? column++ : -1);
  }
  return positions;
}

/** Maximum number of the user's words that can stand for one word of the plainer text. */
const MAX_REPLACED = 4;

/**
 * Restores a text that will be stored to what the user has said, if the service has changed its words to understand
 * them. For example, "met Eoin, he'll sign" becomes "had lunch with Eoin, he'll sign" again.
 */
export function toOwnWords(text: string, { spokenQuery }: IBotResponse): string {
  if (!spokenQuery) return text;
  const [words, spoken] = [readWords(text), readWords(spokenQuery)];
  const positions = align(words, spoken);
  const [first = -1] = positions;
  const last = words.at(-1);
  if (last && first >= 0 && positions.every((position, index) => position === first + index)) {
    const own = spokenQuery.slice(spoken[first]?.from, spoken[first + words.length - 1]?.to);
    return text.slice(0, words[0]?.from) + own + text.slice(last.to);
  }
  let result = text;
  for (let end = words.length; end > 0; end--) {
    // Words after the last common one were added on purpose, such as a time.
    if (positions[end - 1] !== -1 || end === words.length) continue;
    let start = end - 1;
    while (start > 0 && positions[start - 1] === -1) start--;
    const nextWord = positions[end] ?? -1;
    const previousWord = start > 0 ? (positions[start - 1] ?? -1) : Math.max(-1, nextWord - 1 - MAX_REPLACED);
    const isShort = nextWord - previousWord - 1 <= MAX_REPLACED * (end - start);
    // The service has put these words into another order.
    const isMoved = words.slice(start, end).some(({ folded }) => spoken.some((word) => word.folded === folded));
    if (nextWord > 0 && isShort && !isMoved) {
      const own = spokenQuery.slice(spoken[previousWord + 1]?.from, spoken[nextWord]?.from);
      result = result.slice(0, words[start]?.from) + own + result.slice(words[end]?.from);
    }
    end = start + 1;
  }
  return result;
}

/** Whether the user has said most of the words. Others come from the service's plainer text. */
export function isSpoken(text: string, { spokenQuery }: IBotResponse): boolean {
  if (!spokenQuery) return true;
  const spoken = new Set(readWords(spokenQuery).map(({ folded }) => folded));
  const words = readWords(text);
  // "Harrington" is a part of "Harrington's".
  return words.filter(({ folded }) => spoken.has(folded) || spoken.has(`${folded}s`)).length > words.length / 2;
}
