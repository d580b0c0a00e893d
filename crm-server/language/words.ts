import { foldText } from '../toPlainMarks.ts';

/** A word, number or sign of a sentence, and its position. */
export interface Word {
  /** In lower case, without accents. */
  readonly text: string;
  readonly from: number;
  readonly to: number;
}

/** Long forms of short words, so that both match the same phrases. Signs such as "&" count as words, too. */
const longForms: Readonly<Record<string, string>> = {
  '&': 'and',
  '@': 'at',
  '>': 'over',
  '<': 'under',
  acc: 'account',
  addr: 'address',
  appt: 'appointment',
  appts: 'appointments',
  mob: 'mobile',
  msg: 'message',
  mtg: 'meeting',
  nxt: 'next',
  mtgs: 'meetings',
  opp: 'opportunity',
  pls: 'please',
  prio: 'priority',
  opps: 'opportunities',
  thx: 'thanks',
  txt: 'text',
  til: 'till',
  tmrw: 'tomorrow',
  tmr: 'tomorrow',
  tmw: 'tomorrow',
  tomo: 'tomorrow',
  u: 'you',
  ur: 'your',
  r: 'are',
  ya: 'you',
  tomoz: 'tomorrow',
  tues: 'tuesday',
  weds: 'wednesday',
  w: 'with',
  hr: 'hour',
  hrs: 'hours',
  wk: 'week',
  wks: 'weeks',
  yr: 'year',
  yrs: 'years',
  mth: 'month',
  mths: 'months',
  thur: 'thursday',
  thurs: 'thursday',
  "can't": 'can not',
  cannot: 'can not',
  gimme: 'give me',
  nvm: 'never mind',
  lmk: 'let me know',
  omw: 'on my way',
  gonna: 'going to',
  gotta: 'have to',
  "let's": 'lets',
  wanna: 'want to',
  "won't": 'will not',
};
const longEndings: readonly (readonly [RegExp, string])[] = [
  [/n't$/, ' not'],
  [/'m$/, ' am'],
  [/'re$/, ' are'],
  [/'ve$/, ' have'],
  [/'ll$/, ' will'],
  [/'d$/, ' would'],
  [/'s$/, " 's"],
];

/** Words that speech and hurried people write without their apostrophe. "Well" and "its" are words of their own. */
const contractions = new Map(
  (
    "i'm i've i'll i'd you're you've you'll he's she's they're they've they'll we've it'll that'll that's there's here's who's what's " +
    "when's where's how's today's tomorrow's yesterday's morning's afternoon's evening's " +
    "can't won't don't doesn't didn't isn't aren't wasn't haven't hasn't couldn't wouldn't"
  )
    .split(' ')
    .map((word) => [word.replace("'", ''), word]),
);

const sounds = 'um umm uh uhm eh em ehm er erm hmm basically';
const titles = 'mr mrs ms mister dr';
/** Sounds, fillers and titles that change no meaning. */
const fillers = new Set(`${sounds} ${titles}`.split(' '));
/** A title right before a name */
export const title = new RegExp(`\\b(?:${titles.replaceAll(' ', '|')})\\.?\\s*$`, 'i');
/** Speakers often repeat a word after it: "Helen, em, Helen Power" */
export const pause = new RegExp(`,|\\b(?:${sounds.replaceAll(' ', '|')})\\b`, 'i');

function toLongForm(written: string): string {
  const word = contractions.get(written) ?? written;
  const [ending, longEnding] = longEndings.find(([pattern]) => pattern.test(word)) ?? [];
  return (
    longForms[word] ?? (ending && longEnding ? word.replace(ending, longEnding) : word).replace(/(?<=\S)'(?!s$)/g, '')
  );
}

/** Numbers, words and signs. Addresses are single words. */
const wordPattern =
  /[^\s@]+@[^\s@]+\.[\p{L}\d]+|(?:https?:\/\/|www\.)[^\s,;]*[\p{L}\d]|\d{4}-\d\d-\d\d|\d+(?:[.,:/]\d+)*|\p{L}(?:['’`´]?[\p{L}\p{M}])*|(?<=\d\s?)[-–—](?=\s?\d)|(?<!\S)[-−](?=\d)|[\p{Sc}\p{Sm}:&%#@*]/gu;

/** Returns the words of a text. Hyphens and most other punctuation marks only separate them. */
export function toWords(text: string): readonly Word[] {
  const words = [...text.matchAll(wordPattern)].flatMap(({ 0: written, index: from }) => {
    const parts = toLongForm(foldText(written)).split(' ');
    const to = from + written.length;
    if (fillers.has(parts[0] ?? '')) return [];
    return parts.map((part) => {
      // In "Gerard's" and "hes", the first word ends before the apostrophe or "s".
      const endingLength = /['’`´]s$/iu.test(written) ? 2 : 1;
      const end = part !== "'s" && parts.at(-1) === "'s" ? to - endingLength : to;
      return { text: part, from: part === "'s" ? end : from, to: end };
    });
  });
  // "A meeting for like Wednesday at two"
  const isFiller = (at: number) =>
    words[at]?.text === 'like' && /^(?:for|at|on|by|around)$/.test(words[at - 1]?.text ?? '');
  return words.filter((_, at) => !isFiller(at));
}

/** Returns the words of a name as they're compared with others: "return gerards call" */
export const joinWords = (words: readonly Word[]): string =>
  words
    .map(({ text }) => text)
    .join(' ')
    .replaceAll(" 's", 's');
