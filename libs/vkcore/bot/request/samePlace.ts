import { Mentions, rowsOf } from '../context/mentions.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf, valuesOf } from '../language/entities.ts';
import { implied, isThere, saysOther } from '../language/pronouns.ts';
import { isFilter, isSearch } from '../transform/intents.ts';

const {
  CITY_ENTITY,
  COUNTY_ENTITY,
  VK_PRONOUNS,
  VK_STANDARD_OBJECT_ENTITY,
  LIST_VALUE_ENTITY,
  REQUEST_TYPE_ENTITY,
  STOPWORDS_ENTITY,
} = BotEntity;

/** Entities of a question that says nothing but the kind of records */
const kinds: readonly string[] = [VK_STANDARD_OBJECT_ENTITY, LIST_VALUE_ENTITY, REQUEST_TYPE_ENTITY, STOPWORDS_ENTITY];

/** Returns the town or county about which the user has asked last. */
export function findPlaces(): readonly FullMatch[] {
  const { missing, selected, lists, contexts } = Mentions.getInstance();
  const [last] = missing.length > 0 ? missing : (selected?.contexts ?? lists);
  const [record] = last ? rowsOf(last) : [];
  // "Who with?" is still about the visit in Killarney.
  const question = last?.request.isFieldQuery
    ? contexts.findLast(
        (context) =>
          !context.request.isFieldQuery && rowsOf(context).some((row) => row.getUniqueKey() === record?.getUniqueKey()),
      )
    : last;
  // In "show Hugh Hayes in Tuam", the town only says which person is meant.
  if (!question || question.request.parent || question.request.recordName) return [];
  const { values } = question.request;
  const name = [CITY_ENTITY, COUNTY_ENTITY].find((entity) => valuesOf(values, entity).length > 0);
  return name ? matchesOf(values, name) : [];
}

/**
 * Replaces "there" by the place that the user has named last, as in "deals there" after "customers in Kerry". "How many
 * prospects?" is about this place, too.
 */
export function namePlace(answer: IBotResponse): IBotResponse {
  const { entityMatches, fullEntityMatches, meanings } = answer;
  const [word, other] = fullEntityMatches[VK_PRONOUNS] ?? [];
  const all = Object.values(fullEntityMatches).flat();
  const isShort = Boolean(meanings?.onlyKind) && all.every(({ entityName }) => kinds.includes(entityName));
  const pronoun = isShort ? all[0] : word;
  const isPlace = isShort || (!other && isThere(word?.originalString.trim()));
  if (!pronoun || !isPlace || !(isSearch(answer) || isFilter(answer))) return answer;
  const places = findPlaces();
  const [name] = places.map(({ entityName }) => entityName);
  // After a visit, "what other customers are there" is about a place that nobody has named.
  const types = fullEntityMatches[VK_STANDARD_OBJECT_ENTITY] ?? [];
  const words = [...types, ...(fullEntityMatches[STOPWORDS_ENTITY] ?? [])];
  const isOther =
    words.some(({ originalString }) => saysOther(originalString)) && types.some(({ value }) => value === 'accounts');
  if (!name) return isOther ? { ...answer, unknownWords: [implied.there] } : answer;
  const { beginOffset, endOffset } = pronoun;
  const matches = places.map((match) => ({ ...match, beginOffset, endOffset }));
  return {
    ...answer,
    entityMatches: { ...entityMatches, [VK_PRONOUNS]: [], [name]: matches.map(({ value }) => String(value)) },
    fullEntityMatches: { ...fullEntityMatches, [VK_PRONOUNS]: [], [name]: matches },
  };
}
