import { findNeededWords } from './neededWords.ts';
import type { Sentence } from './sentence.ts';
import { freeText, patterns, vocabulary } from './slots.ts';

/**
 * Ways to say something, by the plain request that the service understands. The first matching phrase counts.
 *
 * - `(call|ring up)`: one of these words
 * - `[please|now]`: the same, but people can leave them out
 * - `deal(s)`: with or without these letters
 * - `{day}`: a value, see `slots.ts`. A second one of the same kind has a number, as in `{name2}`.
 * - `{name}'s`: people can leave out the apostrophe, as in "helen powers email"
 * - `,`: a pause, or words such as "so" and "can you" between two parts. Speech recognition leaves pauses out.
 * - `:`: a pause with a comma, colon or dash
 * - `"`: a quotation mark
 * - `…`: the rest of the sentence
 * - `.`: the end of a sentence that isn't a question. "Lunch with Una on Friday?" doesn't ask for a new appointment.
 */
export type Phrases = Readonly<Record<string, readonly string[]>>;

/** Lists the letters of most European languages, since `\p{L}` makes patterns compile five times slower. */
export const letter = '[a-z\\dà-ɏ]';
const endOfWord = `(?!${letter})`;
/** Also matches before a word, since values that people can leave out may be empty. */
const endOfValue = '(?<![a-z\\dà-ɏ](?=[a-z\\dà-ɏ]))';
const pause = '[\\s,;:.–-]*(?:(?:and|so|then|please|just|also|can you|could you|would you|will you)\\s+)*';

/** Long and short forms of words with an apostrophe, which many people leave out. */
const contractions: readonly (readonly [RegExp, string])[] = [
  [/^can't$/, "can(?:['’]?t|not| not)"],
  [/^won't$/, "(?:won['’]?t|will not)"],
  [/n't$/, "(?:n['’]?t| not)"],
  [/(?<=.)'s$/, "(?:['’]?s| is| has)"],
  [/'m$/, "(?:['’]?m| am)"],
  [/'re$/, "(?:['’]?re| are)"],
  [/'ve$/, "(?:['’]?ve| have)"],
  [/'ll$/, "(?:['’]?ll| will)"],
  [/'d$/, "(?:['’]?d| would| had)"],
  [/'/, "['’]?"],
];

function toWordPattern(word: string): string {
  const [short, long] = contractions.find(([pattern]) => pattern.test(word)) ?? [];
  const letters = short && long ? word.replace(short, long) : word.replace(/\(([\p{L}-]+)\)/gu, '(?:$1)?');
  return letters.toLowerCase() + endOfWord;
}

/** Without an apostrophe, the "s" in "cahir dairies email" belongs to the name. */
const possessiveEnd = "(?:['’]s|(?<!s|ie|['’])s)";

const signs: Readonly<Record<string, string>> = {
  '[': '(?:',
  ']': ')?',
  '(': '(?:',
  ')': ')',
  '|': '|',
  ',': pause,
  ':': '\\s*[,;:–-]+\\s*',
  '"': '\\s*["“”]\\s*',
  '…': '(?<rest>\\S.*)',
};

export const beginning = '^[\\s,.!]*(?:(?:and|so|ok|okay|well|then|also|now|right|yeah|oh)[\\s,]+)*';
const ending = '(?:[\\s,]+(?:please|thanks|then|so|now|again|for me|already|finally|instead|any ?way))*[\\s.!?]*$';

const parts = /\{(\w+)\}('s)?|[[\](|),:"…]|\s+|(?:[^\s[\](){}|,:"…]+(?:\([\p{L}-]+\))?)+/gu;

/** Only the values of the phrase itself have names, not those inside of them. */
export const toSource = (phrase: string, isInside = false): string =>
  [...phrase.matchAll(parts)]
    .map(([part, slot, possessive]) => {
      if (!slot) return /^\s/.test(part) ? '\\s*' : (signs[part] ?? toWordPattern(part));
      const type = slot.replace(/\d$/, '');
      const source = patterns[type] ? `${patterns[type]}(?<!\\s)` : toSource(vocabulary[type] ?? '', true);
      return `(${isInside ? '?:' : `?<${slot}>`}${source})${possessive ? possessiveEnd : ''}${endOfValue}`;
    })
    .join('');

/** Whether a phrase ends with the user's own text, where "again" and "then" belong to what they said. */
function endsWithText(phrase: string): boolean {
  if (!phrase) return false;
  const needed = phrase.replace(/(?:,? *\[[^[\]]*\])+$/, '');
  const [, type = ''] = /\{([a-zA-Z]+)\d?\}$/.exec(needed) ?? [];
  return needed.endsWith('…') || freeText.has(type) || endsWithText(vocabulary[type] ?? '');
}

const letters = 'a-zà-\\u1fff\\u2c00-\\ud7ff';
const values = '\\ue000-\\uf8ff';
/** Replaces `\p{L}` and `\p{Co}`, with which patterns take five times longer to compile. */
export const withoutProperties = (pattern: string): string =>
  pattern
    .replace(/\[(?:\\.|[^\]])*\]/g, (characters) =>
      characters.replaceAll('\\p{L}', letters).replaceAll('\\p{Co}', values),
    )
    .replaceAll('\\p{L}', `[${letters}]`)
    .replaceAll('\\p{Co}', `[${values}]`);

function toPattern(phrase: string): RegExp {
  const words = phrase.replace(/\.$/, '');
  const noQuestion = words === phrase ? '' : '^(?!.*\\?)';
  const end = endsWithText(words) ? '[\\s.!?]*$' : ending;
  return new RegExp(withoutProperties(noQuestion + beginning + toSource(words) + end), 'd');
}

/** Returns a function that finds a phrase in a sentence. Compiles it for the first sentence that can contain it. */
function findPhrase(phrase: string): (text: string) => RegExpExecArray | null {
  const neededWords = new RegExp(findNeededWords(phrase).join('|'));
  let pattern: RegExp | undefined;
  return (text) => {
    if (!neededWords.test(text)) return null;
    pattern ??= toPattern(phrase);
    return pattern.exec(text);
  };
}

/** Returns a function that turns a sentence into the plain request of its phrase. Undefined if there is none. */
export function createReader(...tables: readonly Phrases[]): (sentence: Sentence) => string | undefined {
  const phrases = tables.flatMap((table) =>
    Object.entries(table).flatMap(([request, ways]) => ways.map((phrase) => [findPhrase(phrase), request] as const)),
  );
  return (sentence) => {
    for (const [find, request] of phrases) {
      const { indices } = find(sentence.text) ?? {};
      if (indices)
        // Moments can contain a preposition, as in "move it to at ten".
        return request
          .replace(/\{(\w+)\}|…/g, (_, slot = 'rest') => {
            const [start, end] = indices.groups?.[slot] ?? [0, 0];
            return sentence.wordsBetween(start, end);
          })
          .replace(/(?<= to) (?:at|on)(?= )/g, '')
          .replace(/ +(?=[ ,])/g, '')
          .replace(/[\s,]+$/, '');
    }
    return undefined;
  };
}
