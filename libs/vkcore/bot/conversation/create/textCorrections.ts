import { foldText } from 'platform';
import { describesSomething } from '../../language/ignoredWords.ts';
import { capitalize, hasWholeWords, isOtherSpelling } from '../../language/phrases.ts';
import { numberNames, tens } from './lengths.ts';

/** "Oh" is also a digit, as in "oh eight seven". */
const courtesy = `(?:oh(?! (?:${numberNames.slice(0, 9).join('|')}|double|oh|zero)\\b)|ah|no|nope|nah|sorry|actually|wait|h[ao]ng on|hold on|scratch that|i mean|i meant|(?:(?:we|i|you)(?:['’]d| had)? )?better(?= (?:make|change|say)))`;

/** Matches the beginning of "no, hold on, make it a Dutch group", which corrects something. */
export const correctionStart = new RegExp(
  `^[\\s,.]*(?:(?:${courtesy}|make (?:it|that)|change (?:it|that) to|(?:it|that) should (?:be|say)|(?:it|that)['’]?s|that was|it was)(?![\\p{L}’'])[\\s,.!–-]*)+`,
  'iu',
);

const correctionEnd = /[\s,]+(?:actually|i mean|i meant|sorry|rather|instead)[\s.!]*$/i;

/** Returns the new words in "no, hold on, a Dutch group" and "a Dutch group I mean". */
export const withoutCorrectionWords = (utterance: string): string =>
  utterance
    .trim()
    .replace(correctionStart, '')
    .replace(correctionEnd, '')
    .replace(/[\s.!?]+$/, '');

/** Whether the user takes something back, as in "no, the brochure". "It's the brochure" can also add something. */
export const isCorrection = (utterance: string): boolean =>
  correctionEnd.test(utterance) ||
  new RegExp(`^[\\s,.]*(?:${courtesy}|make (?:it|that)|change (?:it|that) to)(?![\\p{L}’'])`, 'iu').test(utterance);

const refusal =
  /\b(?:i|i['’]?(?:ll|m|ve|d)|we|it|that|this|leave|forget|don['’]?t|do not|not|never|later|myself|need|bother|cancel|stop|start|save|thanks?)\b/i;

/**
 * Returns the new words in a correction such as "no, the brochure". Undefined for refusals such as "no, I'll do it
 * myself", and for other utterances.
 */
export function findNewWords(utterance: string): string | undefined {
  const words = withoutCorrectionWords(utterance);
  const isShort = words.split(/\s+/).length <= 6;
  return isCorrection(utterance) && isShort && describesSomething(words) && !refusal.test(words) ? words : undefined;
}

const refusalWords =
  /\b(?:i['’]?ll|can|rather|leave|forget|don['’]?t|not|never|later|myself|bother|cancel|stop|fine|good|all right|mind|worry|about|changed?|no|scrap|discard|delete|drop|bin|moment|yet|after all|any ?more|necessary|needed|required|today|again)\b/gi;

/** Whether a reply gives up the record and says why, as in "never mind, the office is doing it". */
export const givesUp = (utterance: string): boolean =>
  /^\W*(?:(?:ah|oh|no|nah|sorry|actually|wait|ok)[\s,]+)*(?:never ?mind|don['’]?t bother|(?:drop|forget|scrap|cancel|leave) (?:about )?(?:it|that))(?=[,.;!–-]|$| (?:s?he|they|the|it|we|i|i['’]m|s?he['’]s|they['’]re|as|because|since)\b)(?!.*\b(?:make|instead|change|but)\b)/i.test(
    utterance,
  );

/** Whether "no" refuses the record. "No sorry, it ends in 145" doesn't, even if it's unclear what it corrects. */
export function isRefusal(utterance: string): boolean {
  const words = withoutCorrectionWords(utterance);
  // "That's a deal, not a note"
  const isOtherType = /^an? |^(?:it|that)['’]?s an? |,? not an? /i.test(words);
  return !isOtherType && !describesSomething(words.replace(refusalWords, ''));
}

interface Word {
  readonly folded: string;
  readonly from: number;
  readonly to: number;
}

/** Range of words, as indexes. */
interface Range {
  readonly start: number;
  readonly end: number;
}

const wordsOf = (text: string): readonly Word[] =>
  [...text.matchAll(/[\p{L}\p{N}€$£](?:[\p{L}\p{N}’'.,:@&%-]*[\p{L}\p{N}%])?/gu)].map(({ 0: word, index }) => ({
    folded: foldText(word).replace(/['’]/g, ''),
    from: index,
    to: index + word.length,
  }));

const determiner = /^(?:an?|the|my|our|their|his|her|its|some)$/i;
/** Matches words between two phrases. */
const connection =
  /^(?:to|for|from|with|at|in|on|by|of|and|or|but|until|till|about|because|so|if|when|that|before|after|who|which|not|is|are|was|were|has|have|had|will|would|they|he|she|it|we|i|you|there|(?:they|he|she|it|we|i|you|there)(?:s|re|ve|ll|d|m))$/i;
const number = new RegExp(
  `^(?:[€$£]?\\d[\\d.,:]*(?:k|%|[ap]m|st|nd|rd|th)?|${[...numberNames, ...tens].join('|')}|oh|zero|nought|double|triple|hundred|thousand)$`,
  'i',
);

const isContent = (word: Word | undefined): boolean =>
  word !== undefined && !determiner.test(word.folded) && !connection.test(word.folded);

/** Finds the phrase in `text` that a correction replaces. Undefined if there is none, or if several fit. */
function findReplaced(text: string, words: readonly Word[], correction: readonly Word[]): Range | undefined {
  const isSame = (one: Word | undefined, other: Word | undefined) => one !== undefined && one.folded === other?.folded;
  const isPause = (index: number) => /[,.;:!?]/.test(text.slice(words[index - 1]?.to, words[index]?.from));
  const endOf = (start: number, isWholeClause = false) => {
    let end = start;
    while (end < words.length && (end === start || !isPause(end)) && (isWholeClause || isContent(words[end]))) end++;
    return end;
  };
  const [first, last] = [correction[0], correction.at(-1)];
  const hasDeterminer = determiner.test(first?.folded ?? '');
  const indexes = words.map((_, index) => index);

  // "He rejected the price" replaces "he agreed the price".
  const sameFrames = indexes.flatMap((start): Range[] => {
    const end = start + correction.length;
    const isFrame = correction.length > 2 && isSame(words[start], first) && isSame(words[end - 1], last);
    return isFrame ? [{ start, end }] : [];
  });
  // "A Dutch group" replaces "a German group".
  const isPhrase = correction.slice(hasDeterminer ? 1 : 0).every(isContent);
  const sameEnds = indexes.flatMap((index): Range[] => {
    if (correction.length < 2 || !isPhrase || !isSame(words[index], last)) return [];
    let start = index;
    const isInside = () => start > 0 && !isPause(start) && isContent(words[start - 1]);
    while (isInside() && (hasDeterminer || index - start + 1 < correction.length)) start--;
    if (hasDeterminer && determiner.test(words[start - 1]?.folded ?? '')) start--;
    return [{ start, end: index + 1 }];
  });
  // "He'll sign in February" replaces "he'll sign next week".
  const sameStarts = (isPreposition: boolean) =>
    indexes.flatMap((start): Range[] => {
      let count = 0;
      while (count < correction.length && isSame(words[start + count], correction[count])) count++;
      const common = correction.slice(0, count);
      const isAnchor = isPreposition ? count > 0 && !hasDeterminer : common.some(isContent);
      const rest = correction.slice(count);
      const end = endOf(start + count, !rest.every(isContent));
      return isAnchor && rest.length > 0 && end > start + count ? [{ start, end }] : [];
    });
  const isNumber = (word: Word | undefined) => word !== undefined && number.test(word.folded);
  // "Four four nine one" replaces all digits of another code, even if some are the same.
  const otherNumbers = () => {
    if (correction.length < 2 || !correction.every(isNumber)) return [];
    const starts = indexes.filter((index) => isNumber(words[index]) && (isPause(index) || !isNumber(words[index - 1])));
    const numbers = starts.map((start) => {
      let end = start + 1;
      while (isNumber(words[end]) && !isPause(end)) end++;
      return { start, end };
    });
    const sameLength = numbers.filter(({ start, end }) => end - start === correction.length);
    return sameLength.length > 0 ? sameLength : numbers;
  };
  const onlyWord = correction.length === 1 ? first : undefined;
  const matching = (test: (word: Word) => boolean) =>
    indexes.flatMap((start): Range[] => {
      const word = words[start];
      return word && test(word) ? [{ start, end: start + 1 }] : [];
    });
  const otherPhrases = () =>
    hasDeterminer && correction.length > 1 && correction.slice(1).every(isContent)
      ? matching(({ folded }) => determiner.test(folded)).map(({ start }) => ({ start, end: endOf(start + 1) }))
      : [];
  const kinds = [
    otherNumbers,
    () => sameFrames,
    () => sameEnds,
    () => sameStarts(false),
    () => (isNumber(onlyWord) ? matching(isNumber) : []),
    () => (onlyWord ? matching(({ folded }) => isOtherSpelling(folded, onlyWord.folded)) : []),
    () => sameStarts(true),
    otherPhrases,
  ];
  for (const find of kinds) {
    const found = find();
    if (found.length > 0) return found.length === 1 ? found[0] : undefined;
  }
  return undefined;
}

/** Replaces the rejected words in "drying, not cooling". Undefined if the text doesn't contain them. */
export function replaceRejected(text: string, newWords: string, rejected: string): string | undefined {
  const start = text.toLowerCase().indexOf(rejected.toLowerCase());
  if (!rejected || !hasWholeWords(text.toLowerCase(), rejected.toLowerCase())) return undefined;
  // In "grain drying, not cooling", the first word is in both.
  const aligned = correctText(text, newWords);
  if (aligned && !hasWholeWords(aligned.toLowerCase(), rejected.toLowerCase())) return aligned;
  return text.slice(0, start) + newWords + text.slice(start + rejected.length);
}

/** Replaces only the number of "two blast freezers" by that of "three freezers". */
function replaceCount(text: string, words: readonly Word[], correction: string): string | undefined {
  const [count, thing, ...others] = wordsOf(correction);
  const index = words.findIndex(({ folded }) => number.test(folded));
  const [from, to] = [words[index]?.from, words[index]?.to];
  const end = index + 1 + words.slice(index + 1).findIndex((word) => !isContent(word));
  const things = words.slice(index + 1, end > index ? end : undefined);
  const isSame = thing !== undefined && things.at(-1)?.folded === thing.folded;
  if (!count || from === undefined || !number.test(count.folded) || !isSame || others.length > 0) return undefined;
  const spoken = correction.slice(count.from, count.to);
  return text.slice(0, from) + (/^\p{Lu}/u.test(text.slice(from)) ? capitalize(spoken) : spoken) + text.slice(to);
}

/**
 * Replaces the part of a text that a correction such as "a Dutch group" is about. Undefined if that's unclear, or if
 * nothing would change.
 */
export function correctText(text: string, correction: string): string | undefined {
  const newWords = correction.trim().replace(/[\s.!]+$/, '');
  const words = wordsOf(text);
  const otherCount = replaceCount(text, words, newWords);
  if (otherCount) return otherCount;
  const range = findReplaced(text, words, wordsOf(newWords));
  const [from, to] = [words[range?.start ?? -1]?.from, words[(range?.end ?? 0) - 1]?.to];
  if (from === undefined || to === undefined) return undefined;
  const isCapitalized = /^\p{Lu}/u.test(text.slice(from));
  const replacement = isCapitalized ? newWords.charAt(0).toUpperCase() + newWords.slice(1) : newWords;
  const changed = text.slice(0, from) + replacement + text.slice(to);
  return changed === text ? undefined : changed;
}
