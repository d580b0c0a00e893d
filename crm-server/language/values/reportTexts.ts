import { compile, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import { readText } from './readText.ts';
import {
  dueDetail,
  endsWithDetail,
  isAddition,
  isClause,
  isErrand,
  isForCustomer,
  isGuest,
  isRequest,
} from './textLimits.ts';

const guestDetails = /^(?::|at|in|on|from|for|with|to|about|and)$/;
/** First words of details that say which visit or call the user means. */
const details =
  /^(?:as|at|in|on|from|for|with|to|under|about|by|before|after|and|or|then|against|again|instead|if|when|once)$/;
/** "A call report about my meeting with Gerard" */
const readVisit = compile('(the|my|our) {callReportsValue} (with|at|to)');
const readBriefMatter = readText({ refuses: [isRequest, isAddition, isGuest, isClause] });

/** Returns the words after "she" or "Marta" at the beginning of a statement. */
const verbsAt = (sentence: Sentence, at: number): readonly string[] =>
  (/^(?:he|she|they)$/.test(sentence.words[at]?.text ?? '') ? [{ end: at + 1 }] : sentence.read('customer', at)).map(
    ({ end }) => sentence.words[end]?.text ?? '',
  );
/** "She asked for a demo" can be the reason for a visit that is still ahead. */
const pastVerb =
  /^(?!(?:asked|invited|need|needed|requested)$)(?:was|were|had|did|said|told|gave|took|got|bought|\p{L}+ed)$/u;

/** Texts of reports and notes. */
export const reportTextSlots: Slots = {
  /** "She signed the contract", which only a visit that is over can have as its result. */
  pastStatement: (sentence, at) =>
    verbsAt(sentence, at).some((verb) => pastVerb.test(verb)) ? sentence.read('commentStatement', at) : [],
  /** Why a visit is planned: "Marta wants to see the cold room" */
  customerWish: (sentence, at) => (verbsAt(sentence, at).length > 0 ? sentence.read('commentStatement', at) : []),
  /** Topic of a report before its day. In "about the quote, he decides by Friday", the day belongs to the text. */
  briefMatter: (sentence, at) =>
    sentence.read('thisRecord', at).length > 0 || readVisit(sentence, at).length > 0
      ? []
      : readBriefMatter(sentence, at),
  /** All that a report says after "about". Its guests come before the first comma or colon. */
  wholeMatter: (sentence, at) => {
    const end = sentence.words.findIndex(
      (_, index) => index > at && (isClause(sentence, index) || isGuest(sentence, index)),
    );
    const isOther = sentence.read('thisRecord', at).length > 0 || (end > 0 && isGuest(sentence, end));
    return isOther ? [] : sentence.read('comment', at);
  },
  /** A report right after a name. With a guest or moment after unknown words, it would be about another visit. */
  reportAfterName: (sentence, at) =>
    endsWithDetail(sentence, at, sentence.words.length) ||
    sentence.words.some((_, index) => index > at && isGuest(sentence, index))
      ? []
      : sentence.read('commentAfterName', at),

  /** Another participant of a visit. In "a visit to Ballymore and Kerrigan", that's another company, and not Ronan Kerrigan. */
  otherPerson: (sentence, at) => {
    const companies = sentence.read('company', at);
    return sentence.read('person', at).filter(({ end }) => !companies.some((company) => company.end === end));
  },

  /** A customer without a word before it. In "a visit at Dunmore, Helen wants a demo", Helen begins the report. */
  guest: (sentence, at) =>
    [...sentence.read('customer', at), ...sentence.read('role', at)].filter(({ end }) => {
      const isDetail =
        end === sentence.words.length || sentence.followsComma(end) || dueDetail(sentence, end).length > 0;
      return !sentence.followsComma(at) || isDetail || guestDetails.test(sentence.words[end]?.text ?? '');
    }),

  /** More about a visit. A name on its own would be another guest. */
  reportText: (sentence, at) =>
    sentence.read('customer', at).some(({ end }) => end > sentence.words.length - 2)
      ? []
      : sentence.read('commentAfterName', at),

  /** "Thursday's fine" in "log it Thursday's fine" */
  result: (sentence, at) =>
    sentence.words.some(({ text }, index) => index > at && /^(?:'s|is|are|was|suits?|works?)$/.test(text))
      ? sentence.read('comment', at)
      : [],
  /**
   * Everything after "log it": "not interested", "call back in March". But not another customer, day or request, as in "log
   * it for Ronan", "log it on Monday" and "log it call Ana".
   */
  anyResult: (sentence, at) => {
    const end = sentence.words.length;
    const isDetail = ['customer', 'closing', 'length', 'clock'].some((slot) =>
      sentence.read(slot, at).some((each) => each.end === end),
    );
    const isOther = isDetail || isErrand(sentence, at) || dueDetail(sentence, at).length > 0;
    return isOther || details.test(sentence.words[at]?.text ?? '') ? [] : sentence.read('comment', at);
  },
  /** "The meeting with Eoin went well" */
  outcome: readText({ starts: /^(?:went|was)$/, refuses: [isRequest], isLast: true, isPolite: true }),

  /** A note without a name at its beginning, since it could be for that customer. */
  noteText: (sentence, at) => {
    const recipient = sentence.words.findIndex((_, index) => index > at && isForCustomer(sentence, index));
    if (recipient > 0) sentence.secondRequest = recipient;
    return recipient > 0 || sentence.read('customer', at).length > 0 ? [] : sentence.read('commentAfterName', at);
  },
};
