import { compile, type Found, knownWords, type Reader, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

/** Other requests, which can't be a part of the text before them. Only after "and", "then" or a comma. */
const requests = compile(
  '(and then|then|and also|also) (call|phone|ring|text|email|message|send|tell|remind|create|add|make|set|mark|assign|move|change|book|schedule|log|show|invite|delete)|' +
    '[and] (make|set|mark|assign|move|change|put|push|delete|log) (it|this|that|them)|' +
    '[and] (assign|invite|cc|copy|remind me|one for|the {field} to)|' +
    'and [create|add|schedule|book|log|set up] (a|an|another) {type}',
);

/** Corrections and values of other fields after a comma, as in "order ice, high priority" */
const additions = compile(
  '[no] (sorry|actually|wait)|no|not|urgent|important|[with] [a] (high|medium|low) priority|due|{length}|{amount}|hot|warm|cool',
);
/** The same, but they don't need a comma. */
const clearAdditions = compile(
  'no (sorry|wait)|priority (high|medium|low)|(every|each) ({unit}|{weekday})|on {weekdays}|' +
    // "Call Gerard on Friday and Aoife on Monday" are two tasks.
    '[on|by] {day} [{atTime}] and ({customer}|{errand}) {moment}',
);

const logIt = compile('[and] log (it|that|this)');

/** Words that need others after them, so that no text can end with them */
const openWords = new Set(
  'a an the my our his their of for from to with at in on by about and or if after before since until till'.split(' '),
);

type Check = (sentence: Sentence, at: number) => boolean;

const isRequest: Check = (sentence, at) => sentence.startsClause(at) && requests(sentence, at).length > 0;
const isAddition: Check = (sentence, at) =>
  (sentence.followsComma(at) && additions(sentence, at).length > 0) ||
  clearAdditions(sentence, at).some(({ end }) => sentence.words[end]?.text !== "'s");
/** Days, times and priorities in any form. At the end of a text, they'd belong to the record. */
const dueDetail = compile(
  '{priority}|[on|at|in|by|before|after|until|till|from|for|since|around|due] ({days}|{atTime}|{day=weekdays}|{partOfDay})',
);
const endsWithDetail = (sentence: Sentence, at: number, to: number) =>
  sentence.words.some(
    (_, index) =>
      index > at &&
      index < to &&
      // "Ask Helen about Friday"
      !openWords.has(sentence.words[index - 1]?.text ?? '') &&
      dueDetail(sentence, index).some(({ end }) => end === to),
  );

/** "Freezer retrofit, Mallow" is a name, but "Mary Byrne, buyer" isn't. */
const endsName: Check = (sentence, at) =>
  sentence.followsComma(at) && sentence.read('town', at).length + sentence.read('company', at).length === 0;
/** The details of new customers and deals, which can't be a part of their names */
const customerDetails = compile(
  '{fullName}|at|in|from|for|with|to|who|whose|job|as|mobile|cell|phone|telephone|number|email|{phoneNumber}|{email}',
);
const dealDetails = compile(
  '(for|with|at) ({customer}|{him})|from|worth|valued|closing|closes|close|due|budget|value|amount|probability|which|that|{money}|{days}',
);

const isMatch =
  (reader: Reader): Check =>
  (sentence, at) =>
    reader(sentence, at).length > 0;

/** In lower case, only full names, first names and the first words of companies count: "ronan", "dunmore bakery" */
function isClearName(sentence: Sentence, at: number, end: number): boolean {
  const { contacts, accounts } = sentence.context.names.phrases;
  const name = `| ${sentence.wordsOf(at, end)} `;
  const isOrdinary = end === at + 1 && knownWords.has(sentence.words[at]?.text ?? '');
  const isTown = sentence.read('town', at).some((town) => town.end === end);
  return !isOrdinary && (contacts?.includes(name) || (end > at + 1 && !isTown && accounts?.includes(name))) === true;
}

/** Returns the people and companies in the text. */
function findCustomers(sentence: Sentence, from: number, to: number): readonly Found[] {
  const found: Found[] = [];
  for (let at = from; at < to; at++) {
    const word = sentence.words[at]?.text ?? '';
    const isCapitalized = /^\p{Lu}/u.test(sentence.textOf(at, at + 1));
    const name = sentence
      .read('customer', at)
      .find((reading) => reading.end <= to && (isCapitalized || isClearName(sentence, at, reading.end)));
    // In "ask Gerard about his quote", the pronoun means Gerard.
    const pronoun = found.length === 0 && /^(?:him|her|them|his|their)$/.test(word);
    if (name) found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    else if (pronoun) found.push({ slot: 'pronoun', value: word, from: at, to: at + 1 });
    if (name) at = name.end - 1;
  }
  return found;
}

interface TextOptions {
  /** First words that the text can have. By default, it can begin with any word. */
  readonly starts?: RegExp;
  /** Finds words that can't be a part of the text. */
  readonly refuses?: readonly Check[];
  /** True if the text is the rest of the sentence, except for "log it". By default, it ends where the rest has a meaning. */
  readonly isLast?: boolean;
  /** True for the name of a new record, which isn't about other customers. */
  readonly isName?: boolean;
}

function readText({ starts, refuses = [isRequest, isAddition], isLast, isName }: TextOptions = {}): Reader {
  return (sentence, at) => {
    const { words } = sentence;
    if (starts && !starts.test(words[at]?.text ?? '')) return [];
    // "New prospects this month"
    if (isName && dueDetail(sentence, at).length > 0) return [];
    const refused = words.findIndex((_, index) => index > at && refuses.some((check) => check(sentence, index)));
    if (refused >= 0) sentence.secondRequest = refused;
    const end = refused < 0 ? words.length : refused;
    const ends = words.flatMap((word, index) =>
      index >= at && index < end && !openWords.has(word.text) ? [index + 1] : [],
    );
    const isRest = (to: number) =>
      to === words.length || logIt(sentence, to).some((reading) => reading.end === words.length);
    return ends
      .filter((to) => (isLast ? isRest(to) : isName || !endsWithDetail(sentence, at, to)))
      .map((to) => {
        const text: Found = isLast
          ? {
              slot: 'message',
              value: sentence.text.slice(words[at]?.from, words[to] && words[to - 1]?.to).trim(),
              from: at,
              to,
            }
          : { slot: 'text', value: sentence.textOf(at, to), from: at, to };
        return { end: to, found: isName ? [text] : [text, ...findCustomers(sentence, at, to)] };
      });
  };
}

const name = { refuses: [isRequest, endsName], isName: true };
/** First words of a name that follows the type directly, as in "new customer Burren Smokehouse" */
const nameStarts =
  /^(?!(?:for|at|in|on|with|to|from|of|about|by|over|under|that|which|who|is|are|please|now|again|instead|and|or|worth|called|named)$)\p{L}/u;

/** The user's own words */
export const textSlots: Slots = {
  text: readText({ starts: /^(?!(?:it|him|her|them|this)$)/ }),
  errand: readText({
    starts:
      /^(?:call|phone|ring|text|email|send|order|buy|book|prepare|write|ask|check|get|pay|bring|visit|finish|pick|collect|chase|follow|confirm|update|fix)$/,
  }),
  /** Errands that can't mean anything else, so that they don't need "remind me to" */
  clearErrand: readText({ starts: /^(?:send|order|buy|bring|pay|prepare|finish|collect|chase|follow)$/ }),
  /** "A meeting to discuss the quote" */
  purpose: readText({
    starts: /^(?:discuss|talk|speak|go|review|plan|look|check|see|show|present|agree|finish|close|sign)$/,
  }),
  /** More about an errand or appointment, after its day */
  reason: readText({ starts: /^(?:about|regarding|re|because|if)$/ }),
  place: readText({ starts: /^(?:at|in|with|for)$/ }),

  /** Notes and messages */
  message: readText({ refuses: [isRequest], isLast: true }),
  statement: readText({
    starts:
      /^(?:i|we|it|he|she|they|there|the|their|his|her|my|our|can|could|are|is|has|wants?|needs?|do|what|when|where)$/,
    refuses: [isRequest],
    isLast: true,
  }),
  /** "I'm running late, text her that" */
  news: readText({ starts: /^(?:i|we|the|it)$/ }),
  /** A text right after a full name */
  remark: (sentence, at) =>
    nameStarts.test(sentence.words[at]?.text ?? '') && dueDetail(sentence, at).length === 0
      ? sentence.read('message', at)
      : [],

  /** Names of new records, up to their next detail */
  newName: readText({ ...name, starts: /^(?!(?:for|at|in|with|to|from|of|about)$)/ }),
  customerName: readText({
    ...name,
    starts: nameStarts,
    refuses: [isRequest, (sentence, index) => sentence.followsComma(index), isMatch(customerDetails)],
  }),
  dealName: readText({ ...name, starts: nameStarts, refuses: [...name.refuses, isMatch(dealDetails)] }),
};
