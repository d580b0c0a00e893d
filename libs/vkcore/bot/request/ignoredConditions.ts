import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { PickOneUserAction, SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { readParams } from '../transform/params.ts';
import { readIndex } from '../transform/selection.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY, OVERDUE_ENTITY, VK_OPERATORS } =
  BotEntity;

/** Entities that users expect to filter a list. */
const conditionEntities = [
  DATE_ENTITY,
  TIME_ENTITY,
  DURATION_ENTITY,
  NUMBER_ENTITY,
  FIELD_VALUE_ENTITY,
  OVERDUE_ENTITY,
  'VK_Open',
  'VK_Completed',
];

interface SpokenCondition {
  readonly isApplied: boolean;
  /** Position in the utterance. */
  readonly from: number;
  readonly to: number;
}

/** Finds exceptions such as "except for Gerard" or "not closing this month". Only values of fields can be excluded. */
function findException(query: string, entities: BotEntities): SpokenCondition | undefined {
  const pattern =
    /\b(?:except|excluding|without|other than|not (?:at|by|closing|due|for|from|in|with)|(?:not|never|\w+n['’]t) (?:visited|seen|met|called|contacted)(?!.* since))\b[^,.?!]*/i;
  const match = pattern.exec(query);
  if (!match) return undefined;
  const [from, to] = [match.index, match.index + match[0].length];
  const excludesValue = matchesOf(entities, FIELD_VALUE_ENTITY).some(
    ({ beginOffset }) => from <= beginOffset && beginOffset < to,
  );
  return excludesValue ? undefined : { isApplied: false, from, to };
}

/** Whether an answer shows records that were searched for, and not a field or the record for an action. */
function isSearchResult({ userAction, intent, child, deviceAction, ...result }: BotQueryResult): boolean {
  const isChoice = userAction instanceof PickOneUserAction && !userAction.invalid;
  const isQuestion = userAction !== undefined && !isChoice && !(userAction instanceof SearchAllResultsUserAction);
  return intent === 'GET' && !isQuestion && !child && !deviceAction && result.resource !== undefined;
}

/**
 * Adds the conditions that the user has said, but that the search didn't apply, such as "over 50k" for contacts. Without
 * them, the answer would sound as if the records met all conditions.
 */
export async function addIgnoredConditions(
  answer: IBotResponse,
  answering: Promise<BotQueryResult>,
): Promise<BotQueryResult> {
  const result = await answering;
  // A record that was chosen from a list doesn't have to meet the list's conditions.
  result.ignoredConditions = undefined;
  const rows = result.getRows()?.rows ?? [];
  if (rows.length === 0 || !isSearchResult(result) || readIndex(answer.query) >= 0) return result;
  const entities = constructBotEntities(answer, true);
  const map = await loadEntityMap();
  const request = Object.assign(new BotQueryRequest(), { resource: result.resource, utterance: answer.query });
  const isBefore = (operator: FullMatch, { beginOffset }: FullMatch) =>
    operator.endOffset <= beginOffset && !answer.query.slice(operator.endOffset, beginOffset).trim();
  const conditions = conditionEntities.flatMap((entity) =>
    matchesOf(entities, entity).map(async (match, index): Promise<SpokenCondition> => {
      const operator = matchesOf(entities, VK_OPERATORS).find((each) => isBefore(each, match));
      const onlyThis: BotEntities = {
        [entity]: valuesOf(entities, entity).slice(index, index + 1),
        fullEntityMatches: { [entity]: [match], [VK_OPERATORS]: operator ? [operator] : [] },
      };
      const params = await readParams(onlyThis, request, map);
      // Hours only limit a single day.
      const canApply = entity !== TIME_ENTITY || valuesOf(entities, DURATION_ENTITY).length === 0;
      const isApplied = canApply && params.some(({ id }) => result.appliedConditions?.has(id));
      return { isApplied, from: operator?.beginOffset ?? match.beginOffset, to: match.endOffset };
    }),
  );
  const found = await Promise.all(conditions);
  const isInNames = (words: string) =>
    rows.every((row) => row.getPrimaryDisplayAttributeName().toLowerCase().includes(words.toLowerCase()));
  // The service can find two entities in the same words.
  const ignored = found.filter(
    ({ from, to }) => !found.some((other) => other.isApplied && other.from < to && from < other.to),
  );
  const exception = findException(answer.query, entities);
  if (exception && !ignored.some(({ from }) => exception.from <= from && from < exception.to)) ignored.push(exception);
  const spans: { from: number; to: number }[] = [];
  for (const { from, to } of ignored.sort((one, other) => one.from - other.from)) {
    const last = spans.at(-1);
    // "Between 9 and 12" consists of two times.
    if (last && !answer.query.slice(last.to, from).trim()) last.to = to;
    else spans.push({ from, to });
  }
  const words = spans.map(({ from, to }) => answer.query.slice(from, to).trim()).filter((text) => !isInNames(text));
  if (words.length > 0) result.ignoredConditions = [...new Set(words)];
  return result;
}
