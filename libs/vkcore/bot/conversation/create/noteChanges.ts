import { capitalize } from '../../language/phrases.ts';
import { isCommand, isQuestion, readYesOrNo } from '../../transform/selection.ts';
import { correctText, replaceRejected, withoutCorrectionWords } from './textCorrections.ts';

const unit = '(?:day|week|month|night)s?';
const amount = `(?:\\d+|an?|one|two|three|four|five|six|few|couple of) ${unit}`;
const part = `(?:the )?(?:(?:first|last|next|second|third) (?:${amount}|${unit})|start|beginning|middle|end)`;
const monthOrDay =
  '(?:january|february|march|april|may|june|july|august|september|october|november|december|mondays?|tuesdays?|wednesdays?|thursdays?|fridays?|saturdays?|sundays?|today|tomorrow|(?:next|this) (?:week|month|year))';
const period = `(?:(?:${part}|${amount}) (?:of|in|from) )?(?:(?:the )?\\d{1,2}(?:st|nd|rd|th)?(?: of)? )?${monthOrDay}(?: \\d{1,2}(?:st|nd|rd|th)?)?(?!\\p{L})`;
const periodPattern = new RegExp(`(?<!\\p{L})${period}`, 'giu');
const monthOrDayPattern = new RegExp(`(?<!\\p{L})${monthOrDay}(?!\\p{L})`, 'giu');
const onlyMonthOrDay = new RegExp(`^${monthOrDay}$`, 'iu');
const onlyPeriod = new RegExp(`^(?:(?:in|on|for|from|by|until) )?(?<period>${period})$`, 'iu');

const additionStart =
  /^(?:(?:and|also|plus|oh)[\s,]+)*(?:(?:add|mention|note|say|write)(?: (?:down|that|also))*[\s,:]+(?!(?:an?|the|another) )|(?:and|also|plus)[\s,]+|(?=(?:he|she|they|it|we)['’ ]))/iu;

/**
 * Replaces the part of the text that the correction is about: a period, or the words after "not". Undefined if it's
 * unclear.
 */
function replacePart(text: string, correction: string): string | undefined {
  const [, words = '', rejected = ''] =
    /^(.+?)[\s,]+(?:not|instead of|rather than) (?:(?:the|an?) )?([^,.!]+)$/iu.exec(correction) ?? [];
  const replaced = replaceRejected(text, words, rejected);
  if (replaced) return replaced;
  // "April" only replaces the month of "two weeks in March".
  if (onlyMonthOrDay.test(correction) && text.match(monthOrDayPattern)?.length === 1)
    return text.replace(monthOrDayPattern, () => correction);
  const newPeriod = onlyPeriod.exec(correction)?.groups?.period;
  const periods = text.match(periodPattern) ?? [];
  return newPeriod && periods.length === 1
    ? text.replace(periodPattern, () => newPeriod)
    : correctText(text, correction);
}

/**
 * Applies a reply such as "actually first two weeks of April" or "and they pay late" to the text of an unsaved note.
 * Undefined for other replies, and if it's unclear which words a correction replaces.
 */
export function changeNote(text: string, utterance: string): string | undefined {
  const reply = utterance.trim().replace(/[\s.!]+$/, '');
  if (readYesOrNo(reply) || isQuestion(reply) || isCommand(reply) || reply.endsWith('?')) return undefined;
  const correction = withoutCorrectionWords(reply);
  const [addition] = correction === reply ? (additionStart.exec(reply) ?? []) : [];
  const words = addition === undefined ? correction : reply.slice(addition.length);
  if (!words) return undefined;
  return addition === undefined
    ? replacePart(text, words)
    : [text.replace(/[\s.]+$/, ''), capitalize(words)].filter(Boolean).join('. ');
}
