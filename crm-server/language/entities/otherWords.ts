import { valueWords } from '../phrases/fieldWords.ts';
import { answeredWords, meaningfulWords, negations, reversals, smallWords } from '../phrases/ordinaryWords.ts';
import { createFinder, findValues, findWords, type WordFinder, wholeWords } from '../phrases/words.ts';
import { readAmount } from '../spokenAmounts.ts';
import { pastVerbs } from '../statements.ts';
import type { EntityFinder, EntityMatch } from './entityFinder.ts';

const values = findValues(valueWords);
const number = wholeWords('\\d{2,}(?:[.,]\\d+)*|\\d+(?:[.,]\\d{3})+');
const reversal = findWords(...reversals);
const fromDay = findWords('<from> {exactDay} (on|onward(s))');
const comparison = findWords(
  '<over> ({exactAmount}|{exactDay}|{exactTime})',
  '(above|below|under|after|before|by|until|since|up to|at least|at most)',
  '(more|less|bigger|larger|higher|greater|smaller|lower) than',
);

/** Finds numbers, words such as "after" or "more than", and values of lists such as "won". */
export function takeLimits(finder: EntityFinder): void {
  finder.take('NUMBER', number, (words) => readAmount(words));
  if (finder.isQuestion) finder.take('VK_Unsupported', reversal);
  finder.take('VK_Operators', fromDay, () => 'since');
  finder.take('VK_Operators', comparison);
  finder.takeWords('VK_RecordName', values);
}

const smallWord = findWords(...smallWords);
const meaningfulWord = findWords(...meaningfulWords);
const answered = new Map(findValues(answeredWords));
const pastVerb = wholeWords(pastVerbs);

/** Parts of names that are usually other words, as in "New Ross", "in new ross" or "Hartnett's Foods". */
const partOfName = createFinder(
  /(?<=\S )New(?= \p{Lu})|(?<=\p{Lu}\p{L}*['’])s(?= \p{Lu})|(?<=\p{Ll}['’])s(?= (?:bakery|foods?|meats?|dairy|farm|inn|hotel|deli|shop|bistro|pub|bar|stores?|market|butchers|restaurant|brewery|caf[eé])(?!\p{L}))|(?<=\b(?:in|around|near|about|from) )new(?= \p{L})|[Nn]ew(?= [Rr]oss(?!\p{L}))|contact(?= lens)/gu,
);

/** Finds the words of a question that the found parts of it answer. */
function findAnsweredWords(finder: EntityFinder): readonly WordFinder[] {
  const types = finder.matches.filter(({ entity }) => entity === 'VK_StandardObjects').map(({ value }) => `${value}`);
  const hasType = types.length > 0;
  const hasDate = ['DATE', 'DURATION', 'TIME'].some((entity) => finder.has(entity));
  const keys = [
    ...(hasDate ? ['date'] : []),
    // "Busy on Thursday?" is about appointments.
    ...(hasDate && !hasType ? ['appointments'] : types),
    ...(hasType ? ['anyRecord'] : []),
    ...(hasType || hasDate ? ['anyRecordOrDate'] : []),
    ...(finder.has('NUMBER') ? ['number'] : []),
    ...(finder.has('VK_StandardFields') ? ['field'] : []),
  ];
  return keys.flatMap((key) => answered.get(key) ?? []);
}

const lowerCaseWord = createFinder(
  /(?<![\p{L}\p{N}])(?!(?:won|lost|cancell?ed|converted|qualified)(?!\p{L}))\p{Ll}[\p{L}-]+(?![\p{L}\p{N}])/gu,
);
/**
 * Matches the beginning of a question up to its verb, as in "what did I promise Eoin" or "has Aoife Brennan replied".
 * Verbs that the service doesn't know would otherwise be searched for as part of a name.
 */
const beforeVerb =
  /(?<!\p{L})(?:(?:[Dd]o|[Dd]oes|[Dd]id|[Hh]ave|[Hh]as|[Hh]ad|[Cc]an|[Cc]ould|[Ss]hould|[Ww]ill|[Ww]ould|[Mm]ust)(?:n['’]t)? (?:[Ii]|we|you|he|she|they|it|(?:\p{Lu}[\p{L}’'-]* ){0,2}\p{Lu}[\p{L}’'-]*) (?:(?:ever|always|already|still|really|just|not|also|never|(?:need|have|want) to) )*|(?:anything|something|nothing) to )$/u;

/** Finds words that aren't names. In searches, answers have to mention some of them. */
export function takeOrdinaryWords(finder: EntityFinder, isSearch: boolean): void {
  const { query } = finder;
  const parts = partOfName(query).map(({ from }) => from);
  const take = (entity: string, find: WordFinder) =>
    finder.take(entity, find, (words, from) => (parts.includes(from) ? undefined : words));
  if (finder.isNew) finder.take('STOPWORDS', pastVerb, (words, from) => (finder.isOwnText(from) ? undefined : words));
  take('STOPWORDS', smallWord);
  if (isSearch) for (const find of findAnsweredWords(finder)) take('STOPWORDS', find);
  take(isSearch ? 'VK_Unsupported' : 'STOPWORDS', meaningfulWord);
  if (isSearch)
    finder.take('VK_Unsupported', lowerCaseWord, (words, from) =>
      beforeVerb.test(query.slice(0, from)) ? words : undefined,
    );
}

const limits = ['DATE', 'DURATION', 'TIME', 'NUMBER'];
const meals = /^(?:lunch|breakfast|dinner|coffee|demo)$/i;

/** Searches for "lunch" in the subject. "Cancel lunch with Una" must not cancel another meeting with her. */
export function takeMeals({ matches }: EntityFinder): void {
  const described = matches.filter(({ entity, words }) => entity === 'VK_StandardObjects' && meals.test(words));
  matches.push(...described.map((match) => ({ ...match, entity: 'VK_RecordName', value: match.words })));
}

/**
 * Lets the answer mention the "lunch" in "lunch on Friday", since searches find all appointments of that day, and the
 * "after" in "visits after Kerrigan", which limits neither days nor amounts.
 */
export function setUnusedWordsAside({ matches, query }: EntityFinder): void {
  const isBeforeLimit = ({ from, words }: EntityMatch) =>
    matches.some(
      (other) =>
        limits.includes(other.entity) &&
        other.from > from &&
        !/\p{L}{4}/u.test(query.slice(from + words.length, other.from)),
    );
  // "Close them all" doesn't ask for deals that close on a day.
  const hasLimit = matches.some(({ entity }) => [...limits, 'VK_StandardFields'].includes(entity));
  const unused = matches.filter(
    (match) =>
      (match.entity === 'VK_StandardObjects' &&
        (meals.test(match.words) || (/^close$/i.test(match.words) && !hasLimit))) ||
      (match.entity === 'VK_Operators' && !isBeforeLimit(match)),
  );
  for (const match of unused) {
    if (match.entity === 'VK_Operators') matches.splice(matches.indexOf(match), 1);
    matches.push({ ...match, entity: 'VK_Unsupported', value: match.words });
  }
}

const negationOrReversal = findWords(...negations, ...reversals);

/**
 * Whether a question takes something back, as in "no deal with Tralee Bakehouse after all". Showing that deal would be
 * wrong. Corrections such as "not Gerard, Aoife" are fine.
 */
export const isReversed = ({ matches, query }: EntityFinder): boolean =>
  !/^\s*not\b.+,/i.test(query) &&
  matches.some(({ entity, words }) => entity === 'VK_Unsupported' && negationOrReversal(words)[0]?.words === words);
