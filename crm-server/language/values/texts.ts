import { compile, type Found, type Reader, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

/** Requests that can't be a part of the text before them. */
const request = compile(
  '(and then|then|and also|also) (call|phone|ring|text|email|message|send|tell|remind|create|add|make|set|mark|assign|move|change|book|schedule|log|show|invite|delete)|' +
    '[and] (make|set|mark|assign|move|change|put|push|delete) (it|this|that|them)|' +
    '[and] (assign|invite|cc|copy|remind me)|' +
    'and (create|add|schedule|book|log|set up) (a|an|another)',
);

/** Words that need others after them, so that no text can end with them. */
const openWords = new Set('a an the my our his her their of for from to with at in on by about and or if'.split(' '));
const firstWordsOfRest = new Set('about regarding re because if with at in to for from'.split(' '));
const errandVerbs = new Set(
  'call phone ring text email send order buy book prepare write ask check get pay bring visit meet follow update finish review'.split(
    ' ',
  ),
);
const firstWordsOfStatement = new Set(
  'i we it he she they the my our please can could are is do what when where'.split(' '),
);

/** Returns the position of another request after the text, as in "call Gerard, and make it urgent". */
function findRequest(sentence: Sentence, from: number): number {
  const { words, text } = sentence;
  const startsClause = (at: number) =>
    /^(?:and|then|also)$/.test(words[at]?.text ?? '') || /[,;.]/.test(text.slice(words[at - 1]?.to, words[at]?.from));
  const position = words.findIndex((_, at) => at > from && startsClause(at) && request(sentence, at).length > 0);
  return position < 0 ? words.length : position;
}

/** Finds people and companies that the text mentions. Only considers capitalized words, since others are ordinary ones. */
function findCustomers(sentence: Sentence, from: number, to: number): readonly Found[] {
  const found: Found[] = [];
  for (let at = from; at < to; at++) {
    const name = sentence.read('customer', at).find(({ end }) => end <= to);
    if (!name || !/^\p{Lu}/u.test(sentence.textOf(at, at + 1))) continue;
    found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    at = name.end - 1;
  }
  return found;
}

interface TextOptions {
  /** True if the text can only be the rest of the sentence. Otherwise, it ends where the rest has another meaning. */
  readonly isLast?: boolean;
  /** True for the name of a new record, which isn't about other customers. */
  readonly isName?: boolean;
  readonly canStart?: (firstWord: string, written: string) => boolean;
}

const readText =
  ({ isLast, isName, canStart = () => true }: TextOptions = {}): Reader =>
  (sentence, at) => {
    const { words } = sentence;
    if (!canStart(words[at]?.text ?? '', sentence.textOf(at, at + 1))) return [];
    const end = findRequest(sentence, at);
    if (end < words.length) sentence.refuse(end);
    const ends = words.flatMap((word, index) =>
      index >= at && index < end && !openWords.has(word.text) ? [index + 1] : [],
    );
    return (isLast ? ends.slice(-1).filter((last) => last === words.length) : ends).map((to) => {
      const text: Found = { slot: 'text', value: sentence.textOf(at, to), from: at, to };
      return { end: to, found: isName ? [text] : [text, ...findCustomers(sentence, at, to)] };
    });
  };

/** The user's own words. */
export const textSlots: Slots = {
  text: readText(),
  message: readText({ isLast: true }),
  newName: readText({ isName: true, canStart: (word) => !openWords.has(word) }),
  /** A name right after the type, as in "new customer Burren Smokehouse" */
  properName: readText({ isName: true, canStart: (_, written) => /^\p{Lu}/u.test(written) }),
  errand: readText({ canStart: (word) => errandVerbs.has(word) }),
  statement: readText({ isLast: true, canStart: (word) => firstWordsOfStatement.has(word) }),
  restOfText: readText({ canStart: (word) => firstWordsOfRest.has(word) }),
};
