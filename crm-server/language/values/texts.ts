import { compile, knownWords, type Reader, type Slots, wordSlot } from '../notation.ts';
import { findOwnDay } from './ownDays.ts';
import { readText, type TextOptions } from './readText.ts';
import { directStarts } from './restTexts.ts';
import {
  type Check,
  dueDetail,
  isAddition,
  isCondition,
  isGuest,
  isMessage,
  isOtherAddition,
  isRequest,
} from './textLimits.ts';

const readClearErrand = readText({
  starts:
    /^(?:try|send|email|order|buy|bring|pay|prepare|finish|collect|pick|drop|ask|renew|chase|follow|check|get|fetch|fix|repair|clean|wash|charge|print|sign|return|replace|measure|deliver|submit)$/,
});
const readBooking = readText({ starts: /^book$/ });
/** "Quarry" in "add a task for Mallow Quarry to send prices", if the CRM only knows "Mallow". */
const isRestOfName: Check = ({ words }, at) =>
  words[at + 1]?.text === 'to' &&
  !/^(?:my|the)$/.test(words[at + 2]?.text ?? '') &&
  !/^(?:task|todo|do|reminder)$/.test(words[at - 1]?.text ?? '');
const readMatter = readText({ refuses: [isRequest, isAddition, isGuest] });
/** In "for her account" and "a task like that", the words aren't a subject. */
const readOther = compile('account|company|customer|client|lead|deal|opportunity|like (it|this|that|the last one)');
const readGoal = readText({ refuses: [isRequest, isAddition, isGuest], starts: /^to$/ });
const readTaskName = readText({ starts: directStarts });

/** More text after a day, which isn't another day. */
const readCall = readText({ starts: /^(?:call|ring|phone)$/ });

function afterDay(options: TextOptions): Reader {
  const read = readText(options);
  return (sentence, at) => (dueDetail(sentence, at).length > 0 ? [] : read(sentence, at));
}

const reasonStarts =
  /^(?:about|regarding|re|because|if|whether|before|after|so|since|while|unless|until|what|where|who|which|why|how|that|as|and|he|she|they|we|i|it)$/;
const readReason = afterDay({ starts: reasonStarts });
/** After the day of an errand, other days belong to the text: "ask Helen on Friday if Monday suits her" */
const readWholeReason = afterDay({ starts: reasonStarts, refuses: [isRequest, isOtherAddition], canEndWithDay: true });

/** "Call Helen on Friday and ask about the quote" is one errand. Otherwise, "and" begins another one. */
const isOtherErrand: Check = ({ words }, at) =>
  words[at]?.text === 'and' &&
  !/^(?:ask|check|confirm|discuss|find|get|give|offer|say|tell|thank)$/.test(words[at + 1]?.text ?? '');

/** The user's own words. */
export const textSlots: Slots = {
  text: readText({ starts: /^(?!(?:it|him|her|them|this)$)/ }),
  errand: readText({
    starts:
      /^(?:call|phone|ring|text|email|send|order|buy|book|prepare|write|ask|check|get|pay|bring|visit|finish|pick|collect|chase|follow|confirm|update|fix|do|wash|clean|renew|charge|print|review|thank|tell|find|measure)$/,
  }),
  /** "Liam wants a quote, add a task" */
  wish: (sentence, at) =>
    !/^(?:and|so|but|then)$/.test(sentence.words[at]?.text ?? '') &&
    sentence.words.some(
      (_, index) => index > at && sentence.read('addTask', index).some(({ end }) => end === sentence.words.length),
    )
      ? sentence.read('text', at)
      : [],
  /** An errand after its day, which can contain others: "send Gerard the offer for Friday" */
  datedText: readText({ refuses: [isRequest, isOtherAddition], canEndWithDay: true }),
  /** The subject of a task right after the type, as in "add a task wash the car" */
  taskName: (sentence, at) =>
    isAddition(sentence, at) ||
    dueDetail(sentence, at).length > 0 ||
    sentence.read('hours', at).length > 0 ||
    readOther(sentence, at).length > 0 ||
    isRestOfName(sentence, at)
      ? []
      : readTaskName(sentence, at),
  /** Errands that can't mean anything else, so that they don't need "remind me to" */
  clearErrand: (sentence, at) =>
    sentence.words.some((_, index) => index > at && isMessage(sentence, index)) ? [] : readClearErrand(sentence, at),
  /** A whole errand that ends with the day of something else: "talk to Helen before she leaves on Friday" */
  textWithOwnDay: (sentence, at) =>
    findOwnDay(sentence, at)?.to === sentence.words.length
      ? sentence.read('text', at).filter(({ end }) => end === sentence.words.length)
      : [],
  /** "Promised Aoife the drawings by Thursday" */
  promise: readText({ starts: /^promised$/ }),
  /** "Book a hotel for the fair", which is no appointment */
  booking: (sentence, at) =>
    /^book (?:an?|the|my|our|some) (?:\S+ )?(?:room|table|hotel|flights?|taxi|car|van|train|ferry|tickets?|seats?)\b/.test(
      sentence.wordsOf(at, sentence.words.length),
    )
      ? readBooking(sentence, at)
      : [],
  /** Calls to somebody who isn't in the CRM, and not to a customer whose name is misspelled: "ring the garage" */
  otherCall: (sentence, at) =>
    /^(?:the|my|our)$/.test(sentence.words[at + 1]?.text ?? '') && /^\p{Ll}/u.test(sentence.textOf(at + 2, at + 3))
      ? readCall(sentence, at)
      : [],
  /** Topic of a meeting or call, without its guests. "About this lead" links the lead instead. */
  matter: (sentence, at) =>
    // "The 30th of February"
    ['thisRecord', 'month'].some((slot) => sentence.read(slot, at).length > 0) ? [] : readMatter(sentence, at),
  /** "A meeting to discuss the quote" */
  purpose: readText({
    refuses: [isRequest, isAddition, isGuest],
    starts:
      /^(?:discuss|talk|speak|go|review|plan|look|check|see|show|present|agree|finish|close|sign|measure|inspect|collect|deliver|install|fix|repair|bring|take|drop|pick|get|give|hand|explain|introduce|demo|demonstrate|try|test|taste|train|prepare|sort|clear|sell|replace|upgrade|extend|supply|refit)$/,
  }),
  /** More about an errand or appointment, after its day. */
  reason: (sentence, at) => [
    ...(isOtherErrand(sentence, at) ? [] : [...readReason(sentence, at), ...readWholeReason(sentence, at)]),
    // "Lunch on Friday to discuss the quote"
    ...(sentence.read('purpose', at + 1).length > 0 ? readGoal(sentence, at) : []),
  ],
  /** The reason of a call before its day. In "before she leaves on Friday", the day belongs to the reason. */
  topicReason: (sentence, at) =>
    /^(?:before|after|until|while|when)$/.test(sentence.words[at]?.text ?? '') ? [] : sentence.read('reason', at),
  place: afterDay({ starts: /^(?:at|in|with|for|to|from|by)$/ }),

  /** "Call Gerard about the quote". Calls start at once, so it can't contain a moment or condition. */
  callReason: readText({ refuses: [isRequest, isAddition, isCondition], isLast: true }),
  /** A town that the CRM doesn't know. */
  ...wordSlot('newTown', (word) => (/^\p{L}{3,}$/u.test(word) && !knownWords.has(word) ? word : undefined)),
};
