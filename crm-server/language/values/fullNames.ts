import type { Reader, Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

const maxLength = 6;

/** Reads the full name of a customer that has several words. */
const fullName: Reader = (sentence, at) => {
  const { contacts, accounts } = sentence.context.names.phrases;
  for (let end = Math.min(at + maxLength, sentence.words.length); end > at + 1; end--) {
    const phrase = `| ${sentence.wordsOf(at, end)} |`;
    const isName = contacts?.includes(phrase) || accounts?.includes(phrase);
    if (isName && !sentence.isInterrupted(at, end)) return [{ end, found: [] }];
  }
  return [];
};

export const fullNameSlots: Slots = { fullName };

/**
 * Whether the words are only a part of a full name, as "Meats" in "Shannon Valley Meats". They mean nothing else then.
 */
export const isPartOfName = (sentence: Sentence, from: number, to: number): boolean =>
  sentence.words
    .slice(0, from + 1)
    .some((_, at) => sentence.read('fullName', at).some(({ end }) => end >= to && end - at > to - from));

/** Whether the next word belongs to the same name, as in "cold room" or "Mallow Grain". */
export function startsName(sentence: Sentence, types: readonly string[], from: number, to: number): boolean {
  const phrase = ` ${sentence.wordsOf(from, to + 1)} `;
  return to < sentence.words.length && types.some((type) => sentence.context.names.phrases[type]?.includes(phrase));
}

/** Whether a position is between the words of a full name. */
export const isInName = (sentence: Sentence, at: number): boolean =>
  sentence.words.slice(0, at).some((_, start) => sentence.read('fullName', start).some(({ end }) => end > at));
