import { knownWords } from './notation.ts';
import type { Sentence } from './sentence.ts';
import type { Word } from './words.ts';

const prepositions = new Set('with for at in on by to from until till about'.split(' '));
/** Values that speakers correct at once, in the order in which they're tried. */
const correctedSlots = ['days', 'exactTime', 'money', 'customer', 'town', 'county', 'amount', 'clock'];

/**
 * Returns the text without a value that the user corrects: "customers in Clare, I mean Limerick". If other words are in
 * between, both values need the same preposition: "a task for Monday to order ice, no, for Friday".
 */
export function applyCorrection(sentence: Sentence): string | undefined {
  const { text, words } = sentence;
  const isPreposition = (at: number) => prepositions.has(words[at]?.text ?? '');
  /** The text up to a word, with the spaces before it. */
  const textBefore = (at: number) => text.slice(0, words[at]?.from);
  for (const marker of words.keys()) {
    const next = marker && Math.max(0, ...sentence.read('correctionWord', marker).map(({ end }) => end));
    if (next === 0) continue;
    const from = isPreposition(next) ? next + 1 : next;
    for (const slot of correctedSlots) {
      const end = Math.max(0, ...sentence.read(slot, from).map((reading) => reading.end));
      const isFormer = (at: number) => {
        const ends = sentence.read(slot, at).map((reading) => reading.end);
        const isSame = from > next && words[at - 1]?.text === words[next]?.text;
        return ends.includes(marker) || (isSame && ends.some((each) => each < marker));
      };
      const start = end === 0 ? -1 : words.findIndex((_, at) => at < marker && isFormer(at));
      if (start < 0) continue;
      const formerEnd = Math.max(...sentence.read(slot, start).map((reading) => Math.min(reading.end, marker)));
      const isReplaced = from > next && isPreposition(start - 1);
      return [
        textBefore(isReplaced ? start - 1 : start),
        text.slice(words[isReplaced ? next : from]?.from, words[end - 1]?.to),
        text.slice(words[formerEnd - 1]?.to, words[marker - 1]?.to),
        text.slice(words[end - 1]?.to),
      ].join('');
    }
  }
  return undefined;
}

const requestStarts = new Set(
  (
    'what who where when how call ring phone text email tell ask let remind book add create schedule set put move cancel ' +
    'show open log send make mark change'
  ).split(' '),
);

/** Returns the ways to split a text into two requests, as in "call Helen and remind me to send her the quote". */
export const splitRequests = ({ text, words }: Sentence): readonly (readonly [first: string, next: string])[] =>
  words.flatMap((word, at) => {
    const next = words[at + 1];
    if (at === 0 || word.text !== 'and' || !next) return [];
    const first = text.slice(0, words[at - 1]?.to);
    // "Remind me to call Helen on Friday and to call Ana on Monday"
    const isReminder = next.text === 'to' && /\bremind me\b/i.test(first);
    const rest = `${isReminder ? 'remind me ' : ''}${text.slice(next.from)}`;
    return isReminder || requestStarts.has(next.text) ? [[first, rest] as const] : [];
  });

const objectSlots = ['whom', 'object', 'record'];

/** Returns the ways to make two requests of one with two objects, as in "call Helen and Eoin". */
export const splitObjects = (sentence: Sentence): readonly (readonly [first: string, next: string])[] => {
  const { text, words } = sentence;
  const readEnds = (at: number) =>
    objectSlots.flatMap((slot) => sentence.read(slot, at).map(({ end }) => end)).toSorted((one, other) => other - one);
  const and = words.findIndex((word) => word.text === 'and');
  const start = words.findIndex((_, at) => at > 0 && at < and && readEnds(at).includes(and));
  // "The meeting with Helen and Eoin" is one object.
  const isDivided = words
    .slice(0, and)
    .some((word) => prepositions.has(word.text) || /^(?:of|from|between)$/.test(word.text));
  const isLongerList = words.some((_, at) => at > start && at < and && sentence.followsComma(at));
  if (start < 0 || isDivided || isLongerList) return [];
  return [...new Set(readEnds(and + 1))].map((end) => [
    text.slice(0, words[and - 1]?.to) + text.slice(words[end - 1]?.to),
    text.slice(0, words[start]?.from) + text.slice(words[and + 1]?.from),
  ]);
};

const reasonStart =
  /(?:, *(?=(?:too|they|he|she|it|we|their|his|her|there) )| (?=because |(?:since|as) (?:they|he|she|it|we|i) )| (?=to (?:a|the|another) compet|on price$))/i;

/** Separates a change from its reason: "we lost the cold room, too expensive" */
export function splitReason({ text }: Sentence): readonly [change: string, reason: string] | undefined {
  const [separator = ''] = reasonStart.exec(text) ?? [];
  const at = separator ? text.search(reasonStart) : -1;
  return at > 0 ? [text.slice(0, at), text.slice(at + separator.length)] : undefined;
}

/** Returns the verb of "would you mind calling her" as in a request: "call" */
export const toImperatives = (words: readonly Word[]): readonly Word[] =>
  words.map((word, at) => {
    const [, stem] = /^(.+)ing$/.exec(word.text) ?? [];
    if (!stem || words[at - 1]?.text !== 'mind') return word;
    const verb = [stem, `${stem}e`, stem.slice(0, -1)].find((each) => knownWords.has(each));
    return verb ? { ...word, text: verb } : word;
  });

/** Returns the possible word orders of a direct question: "what time is it" for "what time it is" */
export function toDirectQuestions(words: readonly Word[]): readonly (readonly Word[])[] {
  const start = words.findIndex(({ text }) => /^(?:what|when|where|who|which|how)$/.test(text));
  const verb = words.findLastIndex(({ text }) => /^(?:is|are|was|were)$/.test(text));
  if (start < 0 || verb < start + 2) return [];
  return [1, 2, 3].flatMap((length) =>
    start + length < verb
      ? [
          [
            ...words.slice(0, start + length),
            ...words.slice(verb, verb + 1),
            ...words.slice(start + length, verb),
            ...words.slice(verb + 1),
          ],
        ]
      : [],
  );
}

const isWeekday = ({ text }: Word) => /^(?:mon|tues|wednes|thurs|fri|satur|sun)day$/.test(text);

/** Returns the words with "next week" right after its day: "on Wednesday at 10 next week" */
export function joinDay(words: readonly Word[]): readonly Word[] | undefined {
  const week = words.findIndex(({ text }, at) => text === 'next' && words[at + 1]?.text === 'week');
  const day = words.findLastIndex((word, at) => at < week && isWeekday(word));
  if (day < 0 || day + 1 === week) return undefined;
  return [
    ...words.slice(0, day + 1),
    ...words.slice(week, week + 2),
    ...words.slice(day + 1, week),
    ...words.slice(week + 2),
  ];
}
