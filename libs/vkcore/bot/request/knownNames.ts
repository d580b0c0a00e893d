import { foldText } from 'platform';
import { orElse } from '../../log/attempts.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { findFreeText } from '../conversation/create/saidValues.ts';
import { constructBotEntities, matchesOf, textsOf } from '../language/entities.ts';
import type { Span } from '../language/ignoredWords.ts';
import { search } from './queries.ts';

const { VK_RECORD_NAME, VK_STANDARD_OBJECT_ENTITY } = BotEntity;

/** Words before the customer of a new record. The text of activities stays as it is. */
const prepositions: Readonly<Record<string, string>> = { opportunities: 'for', leads: 'for', contacts: 'at' };

/** Maximum number of word pairs to look up in a name. */
const MAX_PAIRS = 6;

const wordsOf = (text: string): readonly string[] =>
  foldText(text)
    .replace(/['’]/g, '')
    .split(/[^\p{L}\p{N}&]+/u)
    .filter(Boolean);

/** Returns how many words both texts begin with. */
function countCommonWords(one: readonly string[], other: readonly string[]): number {
  const end = one.findIndex((word, index) => word !== other[index]);
  return end < 0 ? one.length : end;
}

/** Finds the customer's name in "tralee cider compressor upgrade". Undefined if there is none, or if it's the whole text. */
async function findKnownName(text: string): Promise<Span | undefined> {
  const words = [...text.matchAll(/[^\s,]+/g)].map(({ 0: word, index }) => ({ from: index, to: index + word.length }));
  // In "Kerrigan, cold room", the product isn't part of "Kerrigan Cold Storage".
  const textFrom = (index: number) => wordsOf(text.slice(words[index]?.from).replace(/,.*$/s, ''));
  const pairs = words.slice(0, -1).slice(0, MAX_PAIRS);
  const spans = await Promise.all(
    pairs.map(async ({ from }, index) => {
      const pair = text.slice(from, words[index + 1]?.to);
      const counts = await Promise.all(
        ['accounts', 'contacts'].map(async (resource) => {
          const { rows } = await search({ resource, words: pair, limit: 10 });
          const names = rows.map((row) => wordsOf(row.getPrimaryDisplayAttributeName()));
          // Users shorten the names of companies, but not those of people.
          const isWhole = (name: readonly string[], count: number) => resource === 'accounts' || count === name.length;
          return names.map((name) => {
            const count = countCommonWords(name, textFrom(index));
            return isWhole(name, count) ? count : 0;
          });
        }),
      );
      const count = Math.max(0, ...counts.flat());
      return { from, to: words[index + count - 1]?.to ?? from, count };
    }),
  );
  const [longest] = spans.filter(({ count }) => count > 1).sort((one, other) => other.count - one.count);
  return longest && longest.to - longest.from < text.trim().length ? longest : undefined;
}

interface Insertion {
  readonly at: number;
  readonly text: string;
}

/** Adds commas around a part of a name, and `preposition` before it if it has none. Splits the name there. */
function separate(answer: IBotResponse, name: FullMatch, part: Span, preposition: string): IBotResponse {
  const { query, entityMatches, fullEntityMatches } = answer;
  const text = name.originalString;
  const [from, to] = [name.beginOffset + part.from, name.beginOffset + part.to];
  const before = query.slice(0, from).trimEnd().length;
  const hasPreposition = /\b(?:for|at|with|from|to|of|in|by|contact) (?:the )?$/i.test(query.slice(0, from));
  // "Just left Ballymore. Aoife Brennan says they're ready"
  const isSubject = !preposition && part.from === 0 && /\.[\s,]*$/.test(query.slice(0, from));
  const insertions: readonly Insertion[] = [
    ...(part.from > 0 && !hasPreposition ? [{ at: before, text: ',' }] : []),
    ...(preposition && !hasPreposition ? [{ at: from, text: `${preposition} ` }] : []),
    ...(part.to < text.length && !isSubject ? [{ at: to, text: ',' }] : []),
  ];
  /** Returns the new position of the character that was at `position`. */
  const shift = (position: number) =>
    insertions.reduce((moved, { at, text: added }) => moved + (at <= position ? added.length : 0), position);
  const parts = [
    [0, part.from],
    [part.from, part.to],
    [part.to, text.length],
  ].flatMap(([start = 0, end = 0]) => {
    const words = text.slice(start, end);
    const value = words.trim();
    const beginOffset = shift(name.beginOffset + start + (words.length - words.trimStart().length));
    return value ? [{ ...name, value, originalString: value, beginOffset, endOffset: beginOffset + value.length }] : [];
  });
  const matches = fullEntityMatches[VK_RECORD_NAME] ?? [];
  const index = matches.findIndex(({ beginOffset }) => beginOffset === name.beginOffset);
  const values = [...(entityMatches[VK_RECORD_NAME] ?? [])];
  values.splice(index, 1, ...parts.map(({ value }) => value));
  const move = (match: FullMatch): FullMatch => {
    const beginOffset = shift(match.beginOffset);
    return { ...match, beginOffset, endOffset: beginOffset + match.endOffset - match.beginOffset };
  };
  const moved = Object.entries(fullEntityMatches).map(([entity, all]) => [entity, all.map(move)] as const);
  return {
    ...answer,
    spokenQuery: answer.spokenQuery ?? query,
    query: insertions.reduceRight((rest, { at, text: added }) => rest.slice(0, at) + added + rest.slice(at), query),
    entityMatches: { ...entityMatches, [VK_RECORD_NAME]: values },
    fullEntityMatches: {
      ...Object.fromEntries(moved),
      [VK_RECORD_NAME]: matches.flatMap((match, each) => (each === index ? parts : [move(match)])),
    },
  };
}

export const requestsNewRecord = ({ intentMatches }: IBotResponse): boolean =>
  /^Create/i.test(intentMatches?.summary?.[0]?.intent ?? '');

/**
 * Separates a customer from the words around it in a request for a new record: "a deal for tralee cider compressor upgrade"
 * becomes "a deal for tralee cider, compressor upgrade". Speech recognition leaves out the commas.
 */
export async function separateCustomer(answer: IBotResponse): Promise<IBotResponse> {
  const entities = constructBotEntities(answer, true);
  const [type] = textsOf(entities, VK_STANDARD_OBJECT_ENTITY);
  // The text of a task stays as it is.
  if (type === 'tasks' || type === 'accounts') return answer;
  const textStart = findFreeText(answer.query);
  const names = matchesOf(entities, VK_RECORD_NAME).filter(
    ({ originalString, beginOffset }) => beginOffset < textStart && originalString.trim().split(/\s+/).length > 2,
  );
  for (const name of names) {
    const known = await orElse('Failed to look up a customer: ', undefined, () => findKnownName(name.originalString));
    if (known) return separate(answer, name, known, prepositions[type ?? ''] ?? '');
  }
  return answer;
}
