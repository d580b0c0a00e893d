import { withPlainValues } from './plainRequests.ts';
import { withLastHundreds } from './spokenAmounts.ts';

/** Matches the end of "it should close the 19th" before the day. */
const beforeDay =
  /(?<![\p{L}\d]|\b(?:on|by|for|before|after|until|till|from|to|the) )(?=(?:the \d{1,2}(?:st|nd|rd|th)|\p{L}+day)[\s.!]*$)/iu;

/**
 * Writes a reply about a new record in the usual way. Unlike requests, "bring the drawings" then doesn't ask for a
 * reminder. Corrections begin with "no" or "actually".
 */
export function toPlainReply(written: string): string {
  const text = written.replace(
    /^(.+?)[\s,]+(actually|i meant?|sorry|rather|instead)[\s.!]*$/iu,
    (_, words: string, correction: string) =>
      `${correction}, ${words.replace(/^(?:An?|The|It|They|On|At|In)\b/, (word) => word.toLowerCase())}`,
  );
  // Elsewhere, "the third" can be an entry of a list.
  const numbered = text.replace(
    /(?<=^(?:(?:no|sorry|actually|on|make it|wait)[\s,]+)*the )(?:first|second|third)(?=[\s.!]*$)/iu,
    (day) => ({ first: '1st', second: '2nd', third: '3rd' })[day.toLowerCase()] ?? day,
  );
  // "Actually June"
  const dated = numbered.replace(
    /(?<=^(?:(?:no|sorry|actually|wait|make it|it['’]?s|i meant?)[\s,]+)*)(?=(?:january|february|march|april|may|june|july|august|september|october|november|december)[\s.!]*$)/iu,
    'in ',
  );
  return withLastHundreds(withPlainValues(dated).replace(beforeDay, 'on '));
}
