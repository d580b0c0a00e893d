import { compile, knownWords, type Slots } from '../notation.ts';
import { readText } from './readText.ts';
import {
  type Check,
  dueDetail,
  isBeforeVerb,
  isClause,
  isCondition,
  isNextRequest,
  isObject,
  isOtherField,
  isQuestion,
  isRequest,
  needsMore,
} from './textLimits.ts';

/** First words of a text that follows a type or name directly, as in "add a task wash the car" */
export const directStarts =
  /^(?!(?:for|at|in|on|with|to|from|of|about|by|over|under|down|that|which|who|is|are|there|here|and|or|worth|called|named|no|not|sorry)$)\p{L}/u;

const messageStarts = /^(?:running|stuck|delayed|leaving|arriving|happy|sorry|hi|hello)$/;
const readOnMyWay = compile('on (my|the) way');
const readWhen = compile("(when|where|what time) ('s|is|was|are) (it|that)");
/** "Email Ronan, sorry, Lucia that the parts are in" */
const isOtherRecipient: Check = (sentence, at) =>
  sentence.read('oops', at).some(({ end }) => sentence.followsComma(end) && sentence.read('customer', end).length > 0);
/** "No answer", but not "no, Helen" */
const saysNo: Check = (sentence, at) =>
  sentence.words[at]?.text === 'no' && !sentence.followsComma(at + 1) && sentence.read('customer', at + 1).length === 0;

const readMoment = compile(
  '[on|by] ({days}|{partOfDay}) [{exactTime}|(at|by|around) {clock}]|{exactTime}|(at|by|around) {clock}|{delay}|later',
);
/** "The floor plan on Monday", but not "the agenda for Monday" */
const endsWithMoment: Check = (sentence, at) =>
  sentence.words.some(
    (_, index) =>
      index > at &&
      !needsMore(sentence, at, index - 1) &&
      readMoment(sentence, index).some(({ end }) => end === sentence.words.length),
  );

/** "Monday at two is fine" */
const isTimeBeforeVerb: Check = (sentence, at) =>
  ['moment', 'clock'].some((slot) => sentence.read(slot, at).some(({ end }) => isBeforeVerb(sentence, end - 1)));

/**
 * Creates slots for the rest of a sentence: any words, a statement, and a text right after a full name. Comments don't
 * include a "thanks" at their end, which can be a part of messages.
 */
function restSlots(name: 'message' | 'comment'): Slots {
  const isComment = name === 'comment';
  const options = { refuses: isComment ? [isRequest, isQuestion] : [isRequest], isLast: true, isPolite: isComment };
  const readRest = readText(options);
  const readStatement = readText({
    ...options,
    starts:
      /^(?:i|we|it|its|he|she|they|there|the|their|his|her|my|our|can|could|are|is|has|wants?|needs?|do|what|when|where|talked|discussed|agreed)$/,
  });
  /** "Visited Dunmore today Helen wants a demo" */
  const startsWithName: Check = (sentence, at) =>
    name === 'comment' && sentence.read('customer', at).some(({ end }) => isBeforeVerb(sentence, end - 1));
  /** "A visit to Westport, when is it" is a question to the assistant, and not a report. */
  const isWhen: Check = (sentence, at) => name === 'comment' && readWhen(sentence, at).length > 0;
  const isNoMessage: Check = (sentence, at) =>
    isOtherRecipient(sentence, at) ||
    isObject(sentence, at) ||
    isCondition(sentence, at) ||
    (/^(?:it|this|that)$/.test(sentence.words[at]?.text ?? '') && at + 1 === sentence.words.length);
  /** "Lucia were there" in "Ronan and Lucia were there" */
  const isInList: Check = (sentence, at) =>
    sentence.words[at - 1]?.text === 'and' &&
    sentence.read('person', at).length > 0 &&
    sentence.words.some((_, from) => from < at - 1 && sentence.read('person', from).some(({ end }) => end === at - 1));
  const isThat: Check = ({ words }, at) => words[at]?.text === 'that' && words[at + 1]?.text === "'s";
  const isOtherRequest: Check = (sentence, at) => {
    const isOther = name === 'comment' && (isNextRequest(sentence, at) || isRequest(sentence, at));
    if (isOther) sentence.secondRequest = at;
    return isOther;
  };
  return {
    // In "change the subject to: …", the colon isn't a part of the text. And "that" is one in "I rang him, that's fine".
    [name]: (sentence, at) => (/^(?::|'s)$/.test(sentence.words[at]?.text ?? '') ? [] : readRest(sentence, at)),
    [`${name}Statement`]: (sentence, at) =>
      isNoMessage(sentence, at) || isWhen(sentence, at) || isInList(sentence, at) || isOtherRequest(sentence, at)
        ? []
        : (startsWithName(sentence, at) || isThat(sentence, at) ? readRest : readStatement)(sentence, at),
    [`${name}AfterName`]: (sentence, at) =>
      !isOtherRequest(sentence, at) &&
      (directStarts.test(sentence.words[at]?.text ?? '') ||
        saysNo(sentence, at) ||
        (name === 'message' && (sentence.words[at]?.text === 'sorry' || readOnMyWay(sentence, at).length > 0))) &&
      (dueDetail(sentence, at).length === 0 || isTimeBeforeVerb(sentence, at)) &&
      (name === 'comment' ? !isOtherRecipient(sentence, at) : !isNoMessage(sentence, at)) &&
      // "Text Gerard Hanley please"
      !sentence.read('closing', at).some(({ end }) => end === sentence.words.length)
        ? readRest(sentence, at)
        : [],
  };
}

/** Texts to others, and comments in notes and reports. */
export const restTextSlots: Slots = {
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
  /** The new value of a field, without those of other fields */
  fieldText: readText({ refuses: [isRequest, isQuestion, isOtherField], isLast: true, isPolite: true }),
  /** "Text him thanks" and "text him ok", but in "text him, thanks", it's for the assistant. */
  thanks: (sentence, at) =>
    (/^(?:thanks?|sorry|ok|okay|yes)$/.test(sentence.words[at]?.text ?? '') ||
      /^(?:see|thank|talk to) you\b/.test(sentence.wordsOf(at, at + 3))) &&
    !sentence.followsComma(at)
      ? sentence.read('message', at)
      : [],
  /** "Friday at two" or "two o'clock", after a visit was planned or moved. But "text her on Friday at two" is a reminder. */
  timeMessage: (sentence, at) =>
    !/^(?:on|at)$/.test(sentence.words[at]?.text ?? '') &&
    ['dayAndTime', 'clock'].some((slot) => sentence.read(slot, at).some(({ end }) => end === sentence.words.length))
      ? sentence.read('message', at)
      : [],
  /** "Text him to call me back", but in "text it to Ronan", he's the recipient. */
  order: (sentence, at) =>
    ['customer', 'him'].some((slot) => sentence.read(slot, at).length > 0) ? [] : sentence.read('message', at),
  /** "Email him the quote", but "email him the quote on Monday" is an errand. */
  document: (sentence, at) =>
    isObject(sentence, at) && !/^(?:both|all)$/.test(sentence.words[at]?.text ?? '') && !endsWithMoment(sentence, at)
      ? sentence.read('message', at)
      : [],
  /** "Email the quote to him" */
  file: (sentence, at) =>
    /^(?:the|a|an|my|our)$/.test(sentence.words[at]?.text ?? '') ? sentence.read('text', at) : [],
  /** "I'm running late, text her that" */
  news: readText({ starts: /^(?:i|we|the|it)$/ }),
};
