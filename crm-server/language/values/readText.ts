import { compile, type Found, type Reader } from '../notation.ts';
import { findMentions } from './mentions.ts';
import { findOwnDay } from './ownDays.ts';
import {
  type Check,
  endsWithDetail,
  isAddition,
  isInDay,
  isParticle,
  isRelativeDay,
  isRequest,
  needsMore,
} from './textLimits.ts';

const courtesy = compile('(please|thanks|thank you) [please|thanks|thank you]');
const logIt = compile('[and] log (it|that|this)');

/** In "lunch before that" and "prepare the quote by then", the last words say when, but would mean nothing later. */
const endsWithOtherTime =
  /(?:^| )(?:(?:before|after|by|until|till) (?:that|then|it|this)|(?:for|on|in) that (?:day|morning|afternoon|evening|night|week))$/;

export const isQuestion = (text: string) =>
  /^(?:can|could|will|would|are|is|do|does|did|have|has|what|when|where|who|which|how|why)\b/i.test(text);

export interface TextOptions {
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

/** Creates a reader for the user's own words. */
export function readText({
  starts,
  refuses = [isRequest, isAddition],
  isLast,
  canEndWithDay,
  isPolite,
}: TextOptions = {}): Reader {
  return (sentence, at) => {
    const { words } = sentence;
    if ((starts && !starts.test(words[at]?.text ?? '')) || isInDay(sentence, at) || isRelativeDay(sentence, at))
      return [];
    const ownDay = isLast || canEndWithDay ? undefined : findOwnDay(sentence, at);
    const isInOwnDay = (index: number) => ownDay !== undefined && ownDay.from <= index && index < ownDay.to;
    const refused = words.findIndex(
      (_, index) => index > at && !isInOwnDay(index) && refuses.some((check) => check(sentence, index)),
    );
    if (refused >= 0) sentence.secondRequest = refused;
    const end = refused < 0 ? words.length : refused;
    const ends = words.flatMap((_, index) =>
      index >= at && index < end && (isLast || !needsMore(sentence, at, index)) ? [index + 1] : [],
    );
    // "She says thanks" isn't polite to the assistant.
    const isQuoted = (to: number) => /^(?:says?|said|many)$/.test(words[to - 1]?.text ?? '');
    const isRest = (to: number) =>
      to === words.length ||
      [logIt, ...(isPolite && !isQuoted(to) ? [courtesy] : [])].some((read) =>
        read(sentence, to).some(({ end: last }) => last === words.length),
      );
    return ends
      .filter((to) =>
        isLast
          ? isRest(to)
          : (canEndWithDay || to === ownDay?.to || !endsWithDetail(sentence, at, to)) &&
            !isInOwnDay(to) &&
            !isInDay(sentence, to) &&
            // "On 31 February"
            !(/^\d+$/.test(words[to - 1]?.text ?? '') && sentence.read('month', to).length > 0) &&
            !isParticle(sentence, to) &&
            !endsWithOtherTime.test(sentence.wordsOf(at, to)) &&
            words[to]?.text !== 'again' &&
            !/^(?:please|thanks)$/.test(words[to - 1]?.text ?? ''),
      )
      .map((to) => {
        // Messages include their question mark, except for that of "can you tell her I'm late?"
        const isMessage = isLast && !isPolite;
        // The words begin after an opening quotation mark.
        const message = sentence.text
          .slice(words[at]?.from, words[to] && words[to - 1]?.to)
          .trim()
          .replace(/^([^"“]*)["”]$/, '$1');
        const isAsked = isQuestion(sentence.text) && !isQuestion(message);
        const value = isMessage ? (isAsked ? message.replace(/\?$/, '') : message) : sentence.textOf(at, to);
        const text: Found = { slot: isMessage ? 'message' : 'text', value, from: at, to };
        return { end: to, found: [text, ...findMentions(sentence, at, to)] };
      });
  };
}
