import { begin, polite, record, verbs } from './changeWords.ts';
import { createPattern } from './longPatterns.ts';
import { amountWords, readAmount } from './spokenAmounts.ts';

const percentage = '\\d+(?:[.,]\\d+)?%';
const tens = 'twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety';
const spokenPercentage = new RegExp(
  `(?<![\\p{L}\\d.,])((?:${tens})(?:[ -]\\p{L}+)?|\\p{L}+|\\d+(?:[.,]\\d+)?) ?(?:%|percent|per cent)(?![\\p{L}\\d])`,
  'giu',
);

/** Writes "ninety percent" as "90%". */
export const withPercentages = (text: string): string =>
  text.replace(spokenPercentage, (words, number: string) => {
    const value = /\d/.test(number) ? number : readAmount(number.toLowerCase()).number;
    return value ? `${value}%` : words;
  });

const difference = `(?:${amountWords}|${percentage}|\\d{1,3}(?:[.,]\\d{3})+|\\d{3,})(?: ?euros?)?`;
const amountName = '(?:the |its )?(?:price|amount|value|budget|revenue|total)';
/** Matches the record whose amount changes, or words for the one that the conversation is about. */
const target = `(?:(?:${amountName} (?:of|for|on) )?(?:it|that|this|them|(?<record>${record}))|${amountName})`;
const extra = '(?:another |an extra |a further )?';
const stated = `${target}(?:['’](?:s|ve)| is| are| has| have| went| goes| was| will be)?(?: (?:gone|went|come|came|now|just))*`;

/** Matches amounts that change by a difference, by the direction of the change. */
const differences = [
  // "Add five thousand to the tunnel freezer deal"
  ['more', `add (?:on )?${extra}(?<amount>${difference})(?: on| (?:on ?to|to|on) ${target})?`],
  // "Knock 2k off"
  [
    'less',
    `(?:knock|take|shave|cut|drop) (?:off )?${extra}(?<amount>${difference})(?: off| (?:off|from|of) ${target})`,
  ],
  ['less', `(?:knock|take|shave) off ${extra}(?<amount>${difference})`],
  // "Put the cold room up by 5k"
  ['more', `(?:${verbs}) ${target} up(?: by)? ${extra}(?<amount>${difference})`],
  ['less', `(?:${verbs}) ${target} down(?: by)? ${extra}(?<amount>${difference})`],
  ['more', `(?:raise|increase|bump|up) ${target} by ${extra}(?<amount>${difference})`],
  ['less', `(?:lower|reduce|drop|cut|knock) ${target} by ${extra}(?<amount>${difference})`],
  // "The freezer job is down ten percent", "make it 2k more"
  ['more', `${stated} up(?: by)? ${extra}(?<amount>${difference})`],
  ['less', `${stated} down(?: by)? ${extra}(?<amount>${difference})`],
  ['more', `(?:make )?${stated} (?<amount>${difference}) (?:more|extra|higher|dearer|bigger)`],
  ['less', `(?:make )?${stated} (?<amount>${difference}) (?:less|lower|cheaper|smaller)`],
].map(([direction = '', pattern = '']) => [direction, createPattern(`${begin}${pattern}${polite}`, 'isu')] as const);

/**
 * Returns a plain request for a change by an amount or percentage. The app calculates the new amount. Undefined for
 * other utterances.
 */
export function toDifference(spoken: string): string | undefined {
  // "Cut the tunnel freezer price by ten percent"
  const text = spoken.replace(
    /(?<=\bthe (?!(?:price|amount|value|budget)\b)[^?,]{3,50}) (?:price|amount|value|budget) (?=(?:by|up|down) )/iu,
    ' ',
  );
  for (const [direction, findPattern] of differences) {
    const { amount: words, record: named } = findPattern(text)?.exec(text)?.groups ?? {};
    if (!words) continue;
    return `Change the amount${named ? ` of ${named}` : ''} to ${words} ${direction}`;
  }
  return undefined;
}
