import type { FullMatch } from '../contract/botResponse.ts';

/** Part of an utterance. */
export interface Span {
  readonly from: number;
  readonly to: number;
}

/** A value such as "over 50k" or "next week", which is used or ignored as a whole. */
export interface SpokenPart extends Span {
  readonly isUsed: boolean;
}

export const spanOf = ({ beginOffset, endOffset }: FullMatch): Span => ({ from: beginOffset, to: endOffset });

export const includes = ({ from, to }: Span, position: number): boolean => from <= position && position < to;

/** Words that only connect others, ask for a record or sound polite. A text with only such words describes nothing. */
const fillers = new Set(
  (
    'a an the this that it these those he she they we i you me my him her us them our your his its their ' +
    'and or but so then now just also too as well of to for from in on at with by about around up down into ' +
    'is are was were be been am do does did have has had got will would can could should must may might ' +
    'every each another one myself w s m re ve ll d t grand lovely perfect brilliant super nice cool fine ah oh hmm hiya listen actually ' +
    'please thanks thank cheers ta ok okay yes yeah right great good hi hello hey sorry um uh like ' +
    'create add make log book schedule plan set put enter note write record register save pencil stick pop throw ' +
    'arrange remind remember forget mark need want new euro euros percent worth close closes closing due ' +
    'task reminder list meeting appointment visit call report diary calendar book lead deal opportunity system crm ' +
    'follow coming see say seeing visiting company customer account contact email mail phone mobile number cell date subject half hour hours minute minutes min mins ' +
    'called named titled entitled saying regarding priority chance probability type expected'
  ).split(' '),
);

const wordPattern = /[\p{L}\p{N}]+/gu;

/** Whether a text contains more than fillers. */
export const describesSomething = (text: string): boolean =>
  (text.match(wordPattern) ?? []).some((word) => !fillers.has(word.toLowerCase()));

/**
 * Finds what an answer or a new record leaves out of an utterance. Each word is used, a filler, or ignored. `isUsed` is
 * only called for words outside of `parts`.
 */
export function findIgnoredWords(
  query: string,
  parts: readonly SpokenPart[],
  isUsed: (word: string, position: number) => boolean,
): readonly Span[] {
  const ignored: Span[] = [];
  // "Between 9 and 12" consists of two times, and "wants a quote" is one phrase.
  const isConnected = (between: string) =>
    /^\s+(?:(?!and\b|or\b)\p{L}+\s+)?$/iu.test(between) && !describesSomething(between);
  for (const { 0: word, index } of query.matchAll(wordPattern)) {
    // Two values can consist of the same words.
    const values = parts.filter((part) => includes(part, index));
    const isIgnored = values[0]
      ? values.every((value) => !value.isUsed)
      : describesSomething(word) && !isUsed(word, index);
    if (!isIgnored) continue;
    const from = Math.min(index, ...values.map((value) => value.from));
    const to = Math.max(index + word.length, ...values.map((value) => value.to));
    const last = ignored.at(-1);
    if (last && (from <= last.to || isConnected(query.slice(last.to, from))))
      ignored[ignored.length - 1] = { from: last.from, to: Math.max(last.to, to) };
    else ignored.push({ from, to });
  }
  return ignored;
}

/** Whether an answer ignores more than it uses. `understood` contains the parts that the service has recognized. */
export function isMostlyIgnored(query: string, ignored: readonly Span[], understood: readonly Span[]): boolean {
  const isIn = (spans: readonly Span[], position: number) => spans.some((span) => includes(span, position));
  const words = [...query.matchAll(wordPattern)];
  const ignoredWords = words.filter((word) => isIn(ignored, word.index) && describesSomething(word[0]));
  const usedWords = words.filter(({ index }) => !isIn(ignored, index) && isIn(understood, index));
  return ignoredWords.length > usedWords.length;
}
