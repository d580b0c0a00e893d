import { isObject } from '../../../runtime/isObject.ts';
import { BotContextManager } from '../../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../../context/multiRowContext.ts';
import type { BotEntities, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf, withoutWords } from '../../language/entities.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY } = BotEntity;
const momentEntities = [DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY];

const DAY = 24 * 60 * 60 * 1000;

/** Adds the days and times in `source` to the end of an utterance. */
function addMoments(answer: IBotResponse, source: BotEntities): IBotResponse {
  let next = {
    ...answer,
    spokenQuery: answer.spokenQuery ?? answer.query,
    query: answer.query.replace(/[\s.!?]+$/, ''),
  };
  for (const entity of momentEntities) {
    for (const [index, match] of matchesOf(source, entity).entries()) {
      const value = valuesOf(source, entity)[index];
      if (value === undefined) continue;
      const beginOffset = next.query.length + 1;
      const moved = { ...match, beginOffset, endOffset: beginOffset + match.originalString.length };
      next = {
        ...next,
        query: `${next.query} ${match.originalString}`,
        entityMatches: { ...next.entityMatches, [entity]: [...(next.entityMatches[entity] ?? []), value] },
        fullEntityMatches: { ...next.fullEntityMatches, [entity]: [...(next.fullEntityMatches[entity] ?? []), moved] },
      };
    }
  }
  return next;
}

/**
 * Adds the day of the last question to a new appointment for which the user only says the time, as in "am I free on Tuesday" and
 * "book a visit at 10".
 */
export function addDayOfQuestion(answer: IBotResponse): IBotResponse {
  const { lastPeriods, isSearchLatest } = BotMultiRowContextHandler.getInstance();
  const entities = constructBotEntities(answer, true);
  const hasOnlyTime =
    matchesOf(entities, TIME_ENTITY).length > 0 && matchesOf(entities, DATE_ENTITY, DURATION_ENTITY).length === 0;
  const [day, ...others] = lastPeriods ? valuesOf(lastPeriods, DATE_ENTITY) : [];
  if (!hasOnlyTime || !isSearchLatest || !lastPeriods || !isObject(day) || others.length > 0) return answer;
  const [start, end] = [Number(day.startDate), Number(day.endDate)];
  const isOneDay = end - start <= DAY && end > Date.now();
  return isOneDay ? addMoments(answer, lastPeriods) : answer;
}

const repetitionPattern =
  /^(?:(?:and|also|ok|then|now|add|create|make|book)[\s,]+)*(?:the same(?: again| thing)?|another(?: one)?|one(?: more)?)(?: again)?(?:[\s,]+(?:for|on|at|by|in|the|of|from))*[\s,.!]*$/i;

/** Returns the last new record's request with another day, as in "and one for 15 February" after a saved reminder. */
export function repeatCreation(answer: IBotResponse): IBotResponse | undefined {
  const { lastCreation } = BotMultiRowContextHandler.getInstance();
  const contexts = BotContextManager.getInstance();
  const isJustSaved = contexts.isAboutSaved && contexts.isFresh;
  const entities = constructBotEntities(answer, true);
  const moments = matchesOf(entities, ...momentEntities);
  const otherWords = moments.reduce(
    (rest, { beginOffset, endOffset }) => withoutWords(rest, beginOffset, endOffset),
    answer,
  );
  if (!lastCreation || !isJustSaved || moments.length === 0 || !repetitionPattern.test(otherWords.query.trim()))
    return undefined;
  const hasTime = matchesOf(entities, TIME_ENTITY).length > 0;
  const replaced = matchesOf(
    constructBotEntities(lastCreation, true),
    ...(hasTime ? momentEntities : [DATE_ENTITY, DURATION_ENTITY]),
  );
  const withoutMoments = replaced.reduce(
    (rest, { beginOffset, endOffset }) => withoutWords(rest, beginOffset, endOffset),
    lastCreation,
  );
  return addMoments(withoutMoments, entities);
}
