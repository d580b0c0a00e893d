import { compile, type Reader } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import { joinWords } from '../words.ts';

/** Other requests, which can't be a part of the text before them. Only after "and", "then" or a comma. */
const requests = compile(
  '[and] (set|make|change|update|push|move|put|extend|raise|lower) (the|his|her|their|its) {field} [out|back|up|down] to|' +
    '{comma} and (call|phone|ring|text|email|message) {customer}|(and then|then|and also|also) (call|phone|ring|text|email|message|send|tell|remind|create|add|make|set|mark|assign|move|change|book|schedule|log|show|invite|delete)|' +
    '[and] (make|set|mark|assign|move|change|put|push|delete|log|save) (it|this|that|them)|' +
    '[and] (assign|invite|cc|copy|remind me|one for|the {field} to)|' +
    'and [create|add|schedule|book|log|set up] (a|an|another) {type}|and [on|by|in] {days} to|' +
    '{comma} [no|actually] {comma} (do not|cancel (it|that)|forget (it|that)|leave it|never mind) {end}',
);

/** A second request, also in dictated texts: "they pay late. Remind me to call her" */
const commands = compile(
  '[please|and|also|then|now] (remind me to|' +
    '(create|add|make|write|schedule|book|log|set up) [me] (a|an|another|the) [new] ({type}|{child}|{appointmentsValue}))',
);
/** The same right after a report: "Visited Dunmore, call Helen next week" */
const errands = compile('(call|phone|ring|text|email|task|todo|remind) ({customer}|{errand}|{him}|me)');
/** The same in the first sentence after a report: "Spoke to Gerard. Call Ana." Later, it can be a part of the text. */
const otherCommands = compile(
  '[please|and|also|then|now|(can|could|would) you] ' +
    '(call|phone|ring|text|email|message|send|move|change|set|mark|put|push|close|create|add|show|open|find|what|who|when|where|how)',
);

/** Corrections, questions and values of other fields after a comma, as in "order ice, high priority" */
const additions = compile(
  '[no] (sorry|actually|wait)|no|not|{priority}|due|{length}|{amount}|hot|warm|cool|location|' +
    "(what|when|where|who) (am|do|have) i|what 's (on|free|next)",
);
/** The same, but they don't need a comma. */
const clearAdditions = compile(
  'no (sorry|wait)|{repetition}|on {weekdays}|' +
    // "Call Gerard on Friday and Aoife on Monday" are two tasks.
    '[on|by] {day} [{atTime}] [and] ({customer}|{errand}) {moment}|{day} or [on|by] {days}',
);
/** "Call her two days before the meeting": the service doesn't know when that is. */
const relativeDay = compile(
  '(a|the|{count}) {unit} (before|after) (the|my|our|his|her|their|this|that|it|we|he|she|they|{customer})',
);
/** In "send the samples on Wednesday to Pat" and "order ice, Friday, Cork", the day belongs to the record. */
const days = compile(
  'today|tomorrow|(on|by) {days}|{days} [{atTime}] {place}|at {clock} {place}|{comma} {days} {comma}',
);

/** Words that need others after them, so that no text can end with them. */
const openWords = new Set(
  (
    'a an the my our his their of for from to with at in on by about and or if whether after before since until till than ' +
    "that is 's are was be next not"
  ).split(' '),
);

/** Words that can end a text before its day: "check in on Friday", "send him that tomorrow" */
const closingWords = new Set(['that', 'in', 'on', 'by']);

/** In "call in tomorrow", "in" belongs to the verb. */
export const isParticle: Check = ({ words }, at) =>
  words[at]?.text === 'in' && /^(?:today|tomorrow|tonight)$/.test(words[at + 1]?.text ?? '');

/** Whether the text that begins at `start` needs more words after the one at `at`. */
export function needsMore(sentence: Sentence, start: number, at: number): boolean {
  const { words } = sentence;
  const word = words[at]?.text ?? '';
  const isDue = (from: number): boolean =>
    dueDetail(sentence, from).some(({ end }) => end === words.length || isDue(end));
  if (
    at > start &&
    closingWords.has(word) &&
    (at + 1 === words.length || isDue(at + 1)) &&
    (!isDue(at) || isParticle(sentence, at))
  )
    return false;
  // "Plan next week" is an errand, but a service plan can be due next week.
  return (
    openWords.has(word) ||
    sentence.read('duringDays', at).length > 0 ||
    (at === start && /^(?:plan|prepare|review|discuss)$/.test(word))
  );
}

/** Requests to the assistant, as in "check the van can you make it high priority". Messages can contain them. */
const questions = compile(
  '(can|could|will|would) you [please|also] (remind|make|set|mark|put|change|move|push|assign|open|show|add|save|log|cancel|delete|postpone|reschedule|complete)',
);

/** Whether the user's own text can't contain the words from here. */
export type Check = (sentence: Sentence, at: number) => boolean;

export const isRequest: Check = (sentence, at) =>
  sentence.startsClause(at) && [requests, commands].some((read) => read(sentence, at).length > 0);
/** "They want two doors, can you add that as a deal" */
export const isQuestion: Check = (sentence, at) => sentence.startsClause(at) && questions(sentence, at).length > 0;
/** Whether a sentence after a report is another request, and not more about that visit. */
export const isNextRequest: Check = (sentence, at) =>
  (sentence.startsClause(at) && [commands, errands].some((read) => read(sentence, at).length > 0)) ||
  (sentence.startsSentence(at) && otherCommands(sentence, at).length > 0);
/** "He wants it by Monday" in "about the quote, he wants it by Monday" */
export const isErrand: Check = (sentence, at) => [commands, errands].some((read) => read(sentence, at).length > 0);
export const isClause: Check = (sentence, at) => sentence.followsComma(at) || sentence.words[at]?.text === ':';
/** The value of another field, as in "buyer and his mobile to 087 123 4567". */
const otherFields = compile(
  '(and|then|also|with|{comma}) [change|set|make|put|update] [the|his|her|their|its] ' +
    '({addressField} [to|is|:] ({phoneNumber}|{email})|{numberField} [to|is|of|:] {amount}|{field} (to|as|is|:)|{amount} (%|percent))|' +
    '{comma} (due|{priority})',
);
export const isOtherField: Check = (sentence, at) => otherFields(sentence, at).length > 0;
export const isRelativeDay: Check = (sentence, at) => relativeDay(sentence, at).length > 0;
const readsDetail = (read: Reader, sentence: Sentence, at: number) =>
  !openWords.has(sentence.words[at - 1]?.text ?? '') &&
  read(sentence, at).some(({ end }) => sentence.words[end]?.text !== "'s");
/** Whether another detail than a day begins. After "remind me on Monday to", other days belong to the text. */
export const isOtherAddition: Check = (sentence, at) =>
  questions(sentence, at).length > 0 ||
  (sentence.followsComma(at) && additions(sentence, at).length > 0) ||
  readsDetail(clearAdditions, sentence, at);
export const isAddition: Check = (sentence, at) =>
  isRelativeDay(sentence, at) || isOtherAddition(sentence, at) || readsDetail(days, sentence, at);

/** Days, times and priorities in any form. At the end of a text, they'd belong to the record. */
export const dueDetail = compile(
  '{priority}|{duringDays}|[on|at|in|by|before|after|until|till|for|around|due] ({days}|{atTime}|{day=weekdays}|{partOfDay})|' +
    'the (day|week|night|evening|morning) (before|after)',
);
/** No text begins at "January" in "on the 14th of January", or at "week" in "Monday week ring Gerard". */
export const isInDay: Check = (sentence, at) =>
  sentence.words.slice(0, at).some((_, start) => sentence.read('days', start).some(({ end }) => end > at));
/** Whether a text from `at` to `to` would end with such a detail. */
export const endsWithDetail = (sentence: Sentence, at: number, to: number) =>
  sentence.words.some(
    (_, index) =>
      index > at &&
      index < to &&
      // "Ask Helen about Friday"
      !needsMore(sentence, at, index - 1) &&
      dueDetail(sentence, index).some(({ end }) => end === to),
  );

const isMatch = (phrase: string): Check => {
  const read = compile(phrase);
  return (sentence, at) => read(sentence, at).length > 0;
};

/** "Text Gerard once the quote is out" says when to write, and not what. */
export const isCondition = isMatch(
  'once|if|unless|until|before|after|as soon as|later|whenever|when (i|we|he|she|it|they|the|my|our)',
);
export const isGuest = isMatch('(with|at) {customer}');
/** "Send zeb quark a message saying thanks for today" isn't an errand for today, but a message to somebody unknown. */
export const isMessage = isMatch('(a|an) (text|sms|message|email)');
const readRecipient = compile('(for|to) {wholeName}');
/** A customer at the end, as in "add a note prefers mornings for Helen Power" */
export const isForCustomer: Check = (sentence, at) =>
  readRecipient(sentence, at).some(({ end }) => end === sentence.words.length);

const verbs = new Set(
  (
    "is are am was were will would has have had can could should must may do does did not 's need needs want wants broke came " +
    'went got closes opens starts ends looks works pays comes goes costs follows arrives leaves stays takes fits'
  ).split(' '),
);
/** Whether the next word is a verb: "the quote is with you" */
export const isBeforeVerb: Check = ({ words }, at) => verbs.has(words[at + 1]?.text ?? '');
/** "The revised drawings" isn't a statement: "email him the revised drawings" needs a file. */
export const isObject: Check = ({ words }, at) =>
  /^(?:both |all )?(?:the|a|an|my|our|his|her|their|some|there)\b/.test(joinWords(words.slice(at, at + 2))) &&
  !words.slice(at + 1).some(({ text }, index) => verbs.has(text) || (index > 0 && text.endsWith('ed')));
