import type { Found, Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import type { Name } from './names.ts';

const irregularVerbs = new Map(
  (
    'sent send|wrote write|written write|bought buy|made make|told tell|got get|took take|taken take|brought bring|paid pay|gave give|' +
    'given give|found find|put put|read read|did do|done do|built build|chose choose|drew draw|drawn draw|held hold|sold sell'
  )
    .split('|')
    .map((pair) => pair.split(' ') as [past: string, verb: string]),
);

/** Returns the verbs that a past form can have: "order" for "ordered", and "plan" for "planned" */
function toVerbs(past: string): readonly string[] {
  const irregular = irregularVerbs.get(past);
  if (irregular) return [irregular];
  const [, stem] = /^(.{2,})ed$/.exec(past) ?? [];
  return stem ? [stem, `${stem}e`, stem.replace(/(.)\1$/, '$1'), stem.replace(/i$/, 'y')] : [];
}

/** Words that a subject can have or leave out. */
const smallWords = new Set(
  "the a an my our his her their to for of about with at in on 's it this that him them".split(' '),
);
const toSingular = (word: string) => word.replace(/s$/, '');

/**
 * Returns the only subject of a task that consists of a verb and these words, among others: "order sample panels" for
 * "ordered" and "the samples"
 */
function findErrand({ context }: Sentence, verbs: readonly string[], words: readonly string[]): string | undefined {
  const named = words.filter((word) => !smallWords.has(word)).map(toSingular);
  if (named.length === 0 || verbs.length === 0) return undefined;
  const [only, other] = (context.names.phrases.tasks ?? '').split('|').flatMap((each) => {
    const [verb = '', ...others] = each.trim().split(' ');
    const subject = others.map(toSingular);
    return verbs.includes(verb) && named.every((word) => subject.includes(word)) ? [each.trim()] : [];
  });
  return other ? undefined : only;
}

function toFound(slot: string, text: string | undefined, from: number, to: number): readonly Found[] {
  const value: Name = { text: text ?? '', resources: ['tasks'], isWhole: true };
  return text ? [{ slot, value, from, to }] : [];
}

const wordsIn = ({ words }: Sentence, from: number, to: number) => words.slice(from, to).map(({ text }) => text);

/** Tasks that the user has done, in other words than their subjects. Calls and visits are reports. */
export const doneErrandSlots: Slots = {
  /** "Ordered", but not "called" */
  pastErrandVerb: (sentence, at) =>
    toVerbs(sentence.words[at]?.text ?? '').length > 0 && sentence.read('pastVisit', at).length === 0
      ? [{ end: at + 1, found: [] }]
      : [],
  /** "About the pier access" in "I've asked about the pier access" */
  doneErrand: (sentence, at) =>
    sentence.words.slice(at).flatMap((_, index) => {
      const end = at + index + 1;
      const [past = ''] = wordsIn(sentence, at - 1, at);
      const found = toFound('doneErrand', findErrand(sentence, toVerbs(past), wordsIn(sentence, at, end)), at, end);
      return found.length > 0 ? [{ end, found }] : [];
    }),
  /** "Extend the compressor quote" in "I'll extend the compressor quote on Monday", if a task has exactly these words */
  plannedErrand: (sentence, at) =>
    sentence.words.slice(at + 1).flatMap((_, index) => {
      const end = at + index + 2;
      const [verb = '', ...words] = wordsIn(sentence, at, end);
      const errand = findErrand(sentence, [verb], words);
      const isWhole = errand?.split(' ').every((word) => smallWords.has(word) || word === verb || words.includes(word));
      const found = isWhole ? toFound('plannedErrand', errand, at, end) : [];
      return found.length > 0 ? [{ end, found }] : [];
    }),
  /** "The samples" in "the samples are ordered" */
  doneThing: (sentence, at) => {
    const end = sentence.words.findIndex(({ text }, index) => index > at && /^(?:is|'s|are|were|was)$/.test(text));
    const [past = ''] = end < 0 ? [] : wordsIn(sentence, end + 1, end + 2);
    const found = toFound('doneThing', findErrand(sentence, toVerbs(past), wordsIn(sentence, at, end)), at, end);
    return found.length > 0 ? [{ end, found }] : [];
  },
};
