import { Mentions, rowsOf } from '../context/mentions.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { replaceEntities } from '../language/entities.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { asksForOthers } from './otherRecords.ts';
import { getSelectedRow } from './references.ts';
import { rememberAnswer } from './rememberAnswer.ts';
import type { SearchTask } from './searchTask.ts';

/**
 * After the first one of several tasks, "the others" are the same tasks without that one. Undefined if no record of the last
 * list is selected.
 */
export async function showOthers({ request, answer, result }: SearchTask): Promise<BotQueryResult | undefined> {
  const selected = getSelectedRow()?.getUniqueKey();
  const list = Mentions.getInstance().lists.find((each) => {
    const keys = rowsOf(each).map((row) => row.getUniqueKey());
    return keys.length > 1 && keys.some((key) => key === selected);
  });
  if (!list || !asksForOthers(request)) return undefined;
  const values = replaceEntities(list.request.values, request.values, [BotEntity.STOPWORDS_ENTITY]);
  const { resource } = list.response;
  const next = Object.assign(list.request.clone(), { resource, values, subject: undefined });
  return rememberAnswer(await processBotQueryRequest(answer, next, result), next);
}
