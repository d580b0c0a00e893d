import { compile, type Found, type Reader, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

/** Other requests, which can't be a part of the text before them. Only after "and", "then" or a comma. */
const requests = compile(
  '(and then|then|and also|also) (call|phone|ring|text|email|message|send|tell|remind|create|add|make|set|mark|assign|move|change|book|schedule|log|show|invite|delete)|' +
    '[and] (make|set|mark|assign|move|change|put|push|delete|log) (it|this|that|them)|' +
    '[and] (assign|invite|cc|copy|remind me|one for|the {field} to)|' +
    'and (create|add|schedule|book|log|set up) (a|an|another)',
);

/** Corrections and values of other fields after a comma, as in "order ice, high priority" */
const additions = compile(
  '[no] (sorry|actually|wait)|no|not|urgent|important|[with] [a] (high|medium|low) priority|due|{length}|{amount}|hot|warm|cool',
);
/** The same, but they don't need a comma. */
const clearAdditions = compile(
  'no (sorry|wait)|priority (high|medium|low)|(every|each) ({unit}|{weekday})|on {weekdays}|{partOfDay}|' +
    // "Call Gerard on Friday and Aoife on Monday" are two tasks.
    '[on|by] {day} [{atTime}] and ({customer}|{errand}) {moment}',
);

/** Words that need others after them, so that no text can end with them */
const openWords = new Set(
  'a an the my our his their of for from to with at in on by about and or if after before since until till'.split(' '),
);

type Check = (sentence: Sentence, at: number) => boolean;

const isRequest: Check = (sentence, at) => sentence.startsClause(at) && requests(sentence, at).length > 0;
const isAddition: Check = (sentence, at) =>
  (sentence.followsComma(at) && additions(sentence, at).length > 0) ||
  clearAdditions(sentence, at).some(({ end }) => sentence.words[end]?.text !== "'s");
/** "Freezer retrofit, Mallow" is a name, but "Mary Byrne, buyer" isn't. */
const endsName: Check = (sentence, at) =>
  sentence.followsComma(at) && sentence.read('town', at).length + sentence.read('company', at).length === 0;

const isOrdinary: Check = (sentence, at) => !/^(?:\p{Lu}|and$|of$|the$|&$)/u.test(sentence.textOf(at, at + 1));

/** Finds people and companies in the text. In lower case, only full names of people count, as in "una power". */
function findCustomers(sentence: Sentence, from: number, to: number): readonly Found[] {
  const found: Found[] = [];
  for (let at = from; at < to; at++) {
    const isCapitalized = /^\p{Lu}/u.test(sentence.textOf(at, at + 1));
    const names = sentence.read(isCapitalized ? 'customer' : 'person', at);
    const name = names.find(({ end }) => end <= to && (isCapitalized || end > at + 1));
    if (!name) continue;
    found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    at = name.end - 1;
  }
  return found;
}

interface TextOptions {
  /** First words that the text can have. By default, it can begin with any word. */
  readonly starts?: RegExp;
  /** Finds words that can't be a part of the text. */
  readonly refuses?: readonly Check[];
  /** True if the text can only be the rest of the sentence. Otherwise, it ends where the rest has another meaning. */
  readonly isLast?: boolean;
  /** False for the name of a new record, which isn't about other customers. */
  readonly hasCustomers?: boolean;
}

function readText({
  starts,
  refuses = [isRequest, isAddition],
  isLast,
  hasCustomers = true,
}: TextOptions = {}): Reader {
  return (sentence, at) => {
    const { words } = sentence;
    if (starts && !starts.test(sentence.textOf(at, at + 1))) return [];
    const refused = words.findIndex((_, index) => index > at && refuses.some((check) => check(sentence, index)));
    if (refused >= 0) sentence.secondRequest = refused;
    const end = refused < 0 ? words.length : refused;
    const ends = words.flatMap((word, index) =>
      index >= at && index < end && !openWords.has(word.text) ? [index + 1] : [],
    );
    return (isLast ? ends.filter((last) => last === words.length) : ends).map((to) => {
      const text: Found = isLast
        ? { slot: 'message', value: sentence.text.slice(words[at]?.from).trim(), from: at, to }
        : { slot: 'text', value: sentence.textOf(at, to), from: at, to };
      return { end: to, found: hasCustomers ? [text, ...findCustomers(sentence, at, to)] : [text] };
    });
  };
}

const name = { refuses: [isRequest, endsName], hasCustomers: false };

/** The user's own words */
export const textSlots: Slots = {
  text: readText({ starts: /^(?!(?:it|him|her|them)$)/i }),
  errand: readText({
    starts: /^(?:call|phone|ring|text|email|send|order|buy|book|prepare|write|ask|check|get|pay|bring|visit|finish)$/i,
  }),
  /** More about an errand or appointment, after its day */
  reason: readText({ starts: /^(?:about|regarding|re|because|if)$/i }),
  place: readText({ starts: /^(?:at|in|with|for)$/i }),

  /** Notes and messages */
  message: readText({ refuses: [isRequest], isLast: true }),
  statement: readText({
    starts: /^(?:i|we|it|he|she|they)(?:['’]\p{L}+)?$|^(?:im|ive|can|could|are|is|do|what|when|where)$/iu,
    refuses: [isRequest],
    isLast: true,
  }),

  /** Names of new records, also without "called" as in "new customer Burren Smokehouse" */
  newName: readText({ ...name, starts: /^(?!(?:for|at|in|with|to|from|of|about)$)/i }),
  properName: readText({ ...name, starts: /^\p{Lu}/u, refuses: [...name.refuses, isOrdinary] }),
};
