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
  "can't": 'can not',
  cannot: 'can not',
  dont: 'do not',
  gimme: 'give me',
  hows: "how 's",
  im: 'i am',
  ive: 'i have',
  "let's": 'lets',
  thats: "that 's",
  wanna: 'want to',
  whats: "what 's",
  whens: "when 's",
  wheres: "where 's",
  whos: "who 's",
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

/** Sounds that mean nothing. */
const sounds = new Set(['um', 'umm', 'uh', 'uhm', 'er', 'erm', 'hmm']);

function toLongForm(word: string): string {
  const [ending, longEnding] = longEndings.find(([pattern]) => pattern.test(word)) ?? [];
  return (
    longForms[word] ?? (ending && longEnding ? word.replace(ending, longEnding) : word).replace(/(?<=\S)'(?!s$)/g, '')
  );
}

const wordPattern =
  /[^\s@]+@[^\s@]+\.[\p{L}\d]+|\d{4}-\d\d-\d\d|\d+(?:[.,:/]\d+)*|\p{L}(?:['’`´]?[\p{L}\p{M}])*|(?<=\d\s?)[-–—](?=\s?\d)|[\p{Sc}\p{Sm}:&%#@*]/gu;

/** Returns the words of a text. Hyphens and most other punctuation marks only separate them. */
export function toWords(text: string): readonly Word[] {
  return [...text.matchAll(wordPattern)].flatMap(({ 0: written, index: from }) => {
    const parts = toLongForm(foldText(written)).split(' ');
    const to = from + written.length;
    if (sounds.has(parts[0] ?? '')) return [];
    return parts.map((part) => {
      // In "Gerard's", the name ends before the apostrophe.
      const end = part !== "'s" && parts.at(-1) === "'s" && /['’`´]s$/iu.test(written) ? to - 2 : to;
      return { text: part, from: part === "'s" ? end : from, to: end };
    });
  });
}
