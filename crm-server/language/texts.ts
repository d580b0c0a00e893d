import { compile, type Found, type Reader, type Slots } from './notation.ts';
import type { Sentence } from './sentence.ts';

/** Requests that can't be a part of the text before them. */
const request = compile(
  '(and then|then|and also|also) (call|phone|ring|text|email|message|send|tell|remind|create|add|make|set|mark|assign|move|change|book|schedule|log|show|invite|delete) {anyWord}|' +
    '[and] (make|set|mark|assign|move|change|put|push|delete) (it|this|that|them)|' +
    '[and] (assign|invite|cc|copy) {anyWord}|' +
    '[and] remind me|' +
    'and (create|add|schedule|book|log|set up) (a|an|another)',
);

/** Returns the position of another request after the text, as in "call Gerard, and make it urgent". */
function findRequest(sentence: Sentence, from: number): number {
  const { words, text } = sentence;
  const startsClause = (at: number) =>
    /^(?:and|then|also)$/.test(words[at]?.text ?? '') || /[,;.]/.test(text.slice(words[at - 1]?.to, words[at]?.from));
  const position = words.findIndex((_, at) => at > from && startsClause(at) && request(sentence, at).length > 0);
  return position < 0 ? words.length : position;
}

/** Finds people and companies that the text mentions. */
function findCustomers(sentence: Sentence, from: number, to: number): readonly Found[] {
  const found: Found[] = [];
  for (let at = from; at < to; at++) {
    const name = sentence.read('customer', at).find(({ end }) => end <= to);
    // Ordinary words can also be in a company's name, so only capitalized words count.
    if (!name || !/^\p{Lu}/u.test(sentence.textOf(at, at + 1))) continue;
    found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    at = name.end - 1;
  }
  return found;
}

const readText =
  (endsOf: (from: number, to: number) => readonly number[], isName = false): Reader =>
  (sentence, at) => {
    const end = findRequest(sentence, at);
    if (end < sentence.words.length) sentence.noteFailure(end);
    const ends = at < end ? endsOf(at, end) : [];
    return ends.map((to) => {
      const text: Found = { slot: 'text', value: sentence.textOf(at, to), from: at, to };
      return { end: to, found: isName ? [text] : [text, ...findCustomers(sentence, at, to)] };
    });
  };

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index + 1);

export const textSlots: Slots = {
  anyWord: (sentence, at) => (at < sentence.words.length ? [{ end: at + 1, found: [] }] : []),
  /** The user's own words. Ends as soon as the rest of the sentence has a meaning of its own, such as "on Friday". */
  text: readText(range),
  /** The user's own words up to the end of the sentence. */
  message: readText((_, to) => [to]),
  /** Name of a new record */
  newName: readText(range, true),
};
