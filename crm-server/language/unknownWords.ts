import { interpret } from './interpret.ts';
import { type Found, knownWords } from './notation.ts';
import type { Sentence } from './sentence.ts';
import { isInName } from './values/fullNames.ts';

type Range = readonly [from: number, to: number];

/** Longest part of a sentence that's checked on its own. */
const maxLength = 6;
/** Words from which only the most likely parts are checked. Others would take more than a second. */
const longSentence = 13;
const maxRanges = 24;

/**
 * Returns the parts of a sentence that can be unknown, the most likely ones first: those with the first word that
 * didn't match. Later words can't be the reason.
 */
function listRanges(sentence: Sentence): readonly Range[] {
  const { words, lastFailure } = sentence;
  const priorityOf = ([from, to]: Range) => (from === lastFailure ? 0 : lastFailure < to ? maxLength : 2 * maxLength);
  const costOf = (range: Range) => priorityOf(range) + range[1] - range[0];
  const lengths = Array.from({ length: maxLength }, (_, index) => index + 1);
  return (
    lengths
      .flatMap((length) => words.slice(length - 1).map((_, from): Range => [from, from + length]))
      .filter(
        ([from, to]) =>
          !/^(?:a|an|the)$/.test(sentence.wordsOf(from, to)) &&
          from <= lastFailure &&
          !isInName(sentence, from) &&
          !isInName(sentence, to),
      )
      // Without "book a", sentences are often searches.
      .toSorted((one, other) => costOf(one) - costOf(other) || Number(one[0] === 0) - Number(other[0] === 0))
  );
}

const valueSlots = ['digits', 'decimal', 'unit', 'weekday', 'month', 'scale', 'record', 'town'];

/** Whether no phrase or name contains a word. */
const isUnknown = (sentence: Sentence, at: number): boolean =>
  !knownWords.has(sentence.words[at]?.text ?? '') && valueSlots.every((slot) => sentence.read(slot, at).length === 0);

/** Returns the position of the first unknown word in a range. -1 if there's none. */
const findUnknownWord = (sentence: Sentence, [from, to]: Range): number =>
  sentence.words.findIndex((_, at) => at >= from && at < to && isUnknown(sentence, at));

/** Removes known words before unknown ones: "for Nobody & Sons" becomes "Nobody & Sons". */
function trim(sentence: Sentence, [from, to]: Range): Range {
  const firstUnknown = findUnknownWord(sentence, [from, to]);
  // In "every Monday to send the forecast", the first words are the reason.
  const start = firstUnknown < 0 || firstUnknown > from + 3 ? from : firstUnknown;
  // "'s" means nothing without the word before it.
  return [sentence.words[start]?.text === "'s" ? start - 1 : start, to];
}

/** Finds the words of a sentence that have no meaning: as few as possible, so that users know what to change. */
export function findUnknownWords(sentence: Sentence): string {
  const { text, words, context, lastFailure, secondRequest } = sentence;
  // In "show my deals and call Gerard", the first request has a meaning of its own.
  const isRest = (at: number) => at > 0 && interpret(text, words.slice(0, at), context).intent !== undefined;
  const startOfRest =
    secondRequest && isRest(secondRequest)
      ? secondRequest
      : words.findIndex((_, at) => sentence.startsClause(at) && isRest(at));
  if (startOfRest > 0) return sentence.textOf(startOfRest, words.length);
  const ranges = listRanges(sentence).slice(0, words.length > longSentence ? maxRanges : undefined);
  const range = ranges.find(([from, to]) => {
    const others = [...words.slice(0, from), ...words.slice(to)];
    const { intent, found } = interpret(text, others, context);
    // The user's own text could contain all other words, unless it begins after a "to".
    const isClear = ({ slot, ...each }: Found) =>
      !/^(?:text|message)$/.test(slot) || each.to <= from || (each.from > from && others[each.from - 1]?.text === 'to');
    return intent && found.every(isClear);
  });
  if (range) return sentence.textOf(...trim(sentence, range));
  const unknownWord = findUnknownWord(sentence, [0, lastFailure]);
  if (unknownWord >= 0) return sentence.textOf(unknownWord, words.length);
  // If only the end is missing, as in "show me deals over", no word is unknown.
  return lastFailure < words.length ? sentence.textOf(lastFailure, words.length) : text.trim();
}
