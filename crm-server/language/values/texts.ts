import { compile, type Found, knownWords, type Reader, type Slots, wordSlot } from '../notation.ts';
import { findMentions } from './mentions.ts';
import {
  type Check,
  dueDetail,
  endsWithDetail,
  isAddition,
  isBeforeVerb,
  isClause,
  isCondition,
  isForCustomer,
  isGuest,
  isInDay,
  isMessage,
  isNextRequest,
  isObject,
  isOtherAddition,
  isRequest,
  needsMore,
} from './textLimits.ts';

const courtesy = compile('(please|thanks|thank you) [please|thanks|thank you]');
const logIt = compile('[and] log (it|that|this)');

const isQuestion = (text: string) =>
  /^(?:can|could|will|would|are|is|do|does|did|have|has|what|when|where|who|which|how|why)\b/i.test(text);

interface TextOptions {
  /** First words that the text can have. By default, it can begin with any word. */
  readonly starts?: RegExp;
  /** Finds words that can't be a part of the text. */
  readonly refuses?: readonly Check[];
  /**
   * True if the text is the rest of the sentence, except for "log it". By default, it ends where the rest has a
   * meaning.
   */
  readonly isLast?: boolean;
  /** True if the text can end with a day, because the record already has one. */
  readonly canEndWithDay?: boolean;
  /** True if the text doesn't include a "please" at its end. */
  readonly isPolite?: boolean;
}

function readText({
  starts,
  refuses = [isRequest, isAddition],
  isLast,
  canEndWithDay,
  isPolite,
}: TextOptions = {}): Reader {
  return (sentence, at) => {
    const { words } = sentence;
    if ((starts && !starts.test(words[at]?.text ?? '')) || isInDay(sentence, at)) return [];
    const refused = words.findIndex((_, index) => index > at && refuses.some((check) => check(sentence, index)));
    if (refused >= 0) sentence.secondRequest = refused;
    const end = refused < 0 ? words.length : refused;
    const ends = words.flatMap((_, index) =>
      index >= at && index < end && (isLast || !needsMore(sentence, at, index)) ? [index + 1] : [],
    );
    const isRest = (to: number) =>
      to === words.length ||
      [logIt, ...(isPolite ? [courtesy] : [])].some((read) =>
        read(sentence, to).some(({ end: last }) => last === words.length),
      );
    return ends
      .filter((to) =>
        isLast
          ? isRest(to)
          : (canEndWithDay || !endsWithDetail(sentence, at, to)) &&
            !isInDay(sentence, to) &&
            words[to]?.text !== 'again',
      )
      .map((to) => {
        // Messages include their question mark, except for that of "can you tell her I'm late?"
        const isMessage = isLast && !isPolite;
        const message = sentence.text.slice(words[at]?.from, words[to] && words[to - 1]?.to).trim();
        const isAsked = isQuestion(sentence.text) && !isQuestion(message);
        const value = isMessage ? (isAsked ? message.replace(/\?$/, '') : message) : sentence.textOf(at, to);
        const text: Found = { slot: isMessage ? 'message' : 'text', value, from: at, to };
        return { end: to, found: [text, ...findMentions(sentence, at, to)] };
      });
  };
}

/** First words of a text that follows a type or name directly, as in "add a task wash the car" */
const directStarts =
  /^(?!(?:for|at|in|on|with|to|from|of|about|by|over|under|that|which|who|is|are|there|here|and|or|worth|called|named|no|not|sorry)$)\p{L}/u;

const guestDetails = /^(?::|at|in|on|from|for|with|to|about|and)$/;
const messageStarts = /^(?:running|stuck|delayed|leaving|arriving|happy|sorry|hi|hello)$/;
const readOnMyWay = compile('on (my|the) way');
/** "No answer", but not "no, Helen" */
const saysNo: Check = (sentence, at) =>
  sentence.words[at]?.text === 'no' && !sentence.followsComma(at + 1) && sentence.read('customer', at + 1).length === 0;

const readClearErrand = readText({
  starts: /^(?:try|send|order|buy|bring|pay|prepare|finish|collect|pick|drop|ask|renew|chase|follow)$/,
});
/** "Quarry" in "add a task for Mallow Quarry to send prices", if the CRM only knows "Mallow". */
const isRestOfName: Check = ({ words }, at) =>
  words[at + 1]?.text === 'to' && !/^(?:task|todo|do|reminder)$/.test(words[at - 1]?.text ?? '');
const readMatter = readText({ refuses: [isRequest, isAddition, isGuest] });
const readBriefMatter = readText({ refuses: [isRequest, isAddition, isGuest, isClause] });
const readOwner = compile('account|company|customer|client|lead|deal|opportunity');
const readTaskName = readText({ starts: directStarts });

/**
 * Creates slots for the rest of a sentence: any words, a statement, and a text right after a full name. Comments don't
 * include a "thanks" at their end, which can be a part of messages.
 */
function restSlots(name: 'message' | 'comment'): Slots {
  const options = { refuses: [isRequest], isLast: true, isPolite: name === 'comment' };
  const readRest = readText(options);
  const readStatement = readText({
    ...options,
    starts:
      /^(?:i|we|it|he|she|they|there|the|their|his|her|my|our|can|could|are|is|has|wants?|needs?|do|what|when|where|talked|discussed|agreed)$/,
  });
  /** "Visited Dunmore today Helen wants a demo" */
  const startsWithName: Check = (sentence, at) =>
    name === 'comment' && sentence.read('customer', at).some(({ end }) => isBeforeVerb(sentence, end - 1));
  const isNoMessage: Check = (sentence, at) => isObject(sentence, at) || isCondition(sentence, at);
  const isOtherRequest: Check = (sentence, at) => {
    const isOther = name === 'comment' && isNextRequest(sentence, at);
    if (isOther) sentence.secondRequest = at;
    return isOther;
  };
  return {
    [name]: readRest,
    [`${name}Statement`]: (sentence, at) =>
      isNoMessage(sentence, at) || isOtherRequest(sentence, at)
        ? []
        : (startsWithName(sentence, at) ? readRest : readStatement)(sentence, at),
    [`${name}AfterName`]: (sentence, at) =>
      !isOtherRequest(sentence, at) &&
      (directStarts.test(sentence.words[at]?.text ?? '') ||
        saysNo(sentence, at) ||
        (name === 'message' && (sentence.words[at]?.text === 'sorry' || readOnMyWay(sentence, at).length > 0))) &&
      dueDetail(sentence, at).length === 0 &&
      (name === 'comment' || !isNoMessage(sentence, at)) &&
      // "Text Gerard Hanley please"
      !sentence.read('closing', at).some(({ end }) => end === sentence.words.length)
        ? readRest(sentence, at)
        : [],
  };
}

/** More text after a day, which isn't another day. */
function afterDay(options: TextOptions): Reader {
  const read = readText(options);
  return (sentence, at) => (dueDetail(sentence, at).length > 0 ? [] : read(sentence, at));
}

const reasonStarts = /^(?:about|regarding|re|because|if|before|after|so)$/;
const readReason = afterDay({ starts: reasonStarts });
/** After the day of an errand, other days belong to the text: "ask Helen on Friday if Monday suits her" */
const readWholeReason = afterDay({ starts: reasonStarts, refuses: [isRequest, isOtherAddition], canEndWithDay: true });

/** The user's own words. */
export const textSlots: Slots = {
  text: readText({ starts: /^(?!(?:it|him|her|them|this)$)/ }),
  errand: readText({
    starts:
      /^(?:call|phone|ring|text|email|send|order|buy|book|prepare|write|ask|check|get|pay|bring|visit|finish|pick|collect|chase|follow|confirm|update|fix|do|wash|clean|renew|charge|print|review|thank|tell|find|measure)$/,
  }),
  /** An errand after its day, which can contain others: "send Gerard the offer for Friday" */
  datedText: readText({ refuses: [isRequest, isOtherAddition], canEndWithDay: true }),
  /** The subject of a task right after the type, as in "add a task wash the car", but not in "for her account" */
  taskName: (sentence, at) =>
    isAddition(sentence, at) ||
    dueDetail(sentence, at).length > 0 ||
    readOwner(sentence, at).length > 0 ||
    isRestOfName(sentence, at)
      ? []
      : readTaskName(sentence, at),
  /** Errands that can't mean anything else, so that they don't need "remind me to" */
  clearErrand: (sentence, at) =>
    sentence.words.some((_, index) => index > at && isMessage(sentence, index)) ? [] : readClearErrand(sentence, at),
  /** Topic of a meeting or call, without its guests. "About this lead" links the lead instead. */
  matter: (sentence, at) => (sentence.read('thisRecord', at).length > 0 ? [] : readMatter(sentence, at)),
  /** The same before a day. In "about the quote, he decides by Friday", the day belongs to the report's text. */
  briefMatter: (sentence, at) => (sentence.read('thisRecord', at).length > 0 ? [] : readBriefMatter(sentence, at)),
  /** All that a report says after "about". Its guests come before the first comma or colon. */
  wholeMatter: (sentence, at) => {
    const isEnd: Check = (_, index) => index > at && (isClause(sentence, index) || isGuest(sentence, index));
    const end = sentence.words.findIndex((_, index) => isEnd(sentence, index));
    const isOther = sentence.read('thisRecord', at).length > 0 || (end > 0 && isGuest(sentence, end));
    return isOther ? [] : sentence.read('comment', at);
  },
  /** "A meeting to discuss the quote" */
  purpose: readText({
    refuses: [isRequest, isAddition, isGuest],
    starts:
      /^(?:discuss|talk|speak|go|review|plan|look|check|see|show|present|agree|finish|close|sign|measure|inspect|collect|deliver|install|fix|repair)$/,
  }),
  /** More about an errand or appointment, after its day. */
  reason: (sentence, at) => [...readReason(sentence, at), ...readWholeReason(sentence, at)],
  place: afterDay({ starts: /^(?:at|in|with|for|to|from)$/ }),

  /** "Call Gerard about the quote". Calls start at once, so it can't contain a moment or condition. */
  callReason: readText({ refuses: [isRequest, isAddition, isCondition], isLast: true }),
  ...restSlots('message'),
  ...restSlots('comment'),
  /**
   * A message after a first name. An unknown word there could be the surname of somebody else, as in "text Gerard
   * Murphy see you at 3".
   */
  clearMessage: (sentence, at) => {
    const { text = '' } = sentence.words[at] ?? {};
    const isName = sentence.context.names.spellings.has(text) || !(knownWords.has(text) || messageStarts.test(text));
    const isMessage = !isName || isClause(sentence, at) || isBeforeVerb(sentence, at);
    return isMessage ? sentence.read('messageAfterName', at) : [];
  },
  /** "Text him thanks", but in "text him, thanks", it's for the assistant. */
  thanks: (sentence, at) =>
    /^thanks?$/.test(sentence.words[at]?.text ?? '') && !sentence.followsComma(at) ? sentence.read('message', at) : [],
  /** "I'm running late, text her that" */
  news: readText({ starts: /^(?:i|we|the|it)$/ }),

  /** A report right after a name. With a guest or moment after unknown words, it would be about another visit. */
  reportAfterName: (sentence, at) =>
    endsWithDetail(sentence, at, sentence.words.length) ||
    sentence.words.some((_, index) => index > at && isGuest(sentence, index))
      ? []
      : sentence.read('commentAfterName', at),

  /** A customer without a word before it. In "a visit at Dunmore, Helen wants a demo", Helen begins the report. */
  guest: (sentence, at) =>
    sentence.read('customer', at).filter(({ end }) => {
      const isDetail =
        end === sentence.words.length || sentence.followsComma(end) || dueDetail(sentence, end).length > 0;
      return !sentence.followsComma(at) || isDetail || guestDetails.test(sentence.words[end]?.text ?? '');
    }),

  /** More about a visit. A name on its own would be another guest. */
  reportText: (sentence, at) =>
    sentence.read('customer', at).some(({ end }) => end > sentence.words.length - 2)
      ? []
      : sentence.read('commentAfterName', at),

  /** "The meeting with Eoin went well" */
  outcome: readText({ starts: /^(?:went|was)$/, refuses: [isRequest], isLast: true, isPolite: true }),

  /** A note without a name at its beginning, since it could be for that customer. */
  noteText: (sentence, at) => {
    const recipient = sentence.words.findIndex((_, index) => index > at && isForCustomer(sentence, index));
    if (recipient > 0) sentence.secondRequest = recipient;
    return recipient > 0 || sentence.read('customer', at).length > 0 ? [] : sentence.read('commentAfterName', at);
  },

  /** A town that the CRM doesn't know. */
  ...wordSlot('newTown', (word) => (/^\p{L}{3,}$/u.test(word) && !knownWords.has(word) ? word : undefined)),
};
