import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { getImpliedParams } from '../language/params.ts';
import { withoutArticle } from '../language/pronouns.ts';
import { getShownCustomer } from './currentCustomer.ts';
import { MAX_COMPARED, searchName } from './queries.ts';
import { findCommonOwner, getLatestRows } from './references.ts';
import type { SearchTask } from './searchTask.ts';

const TASKS = 'tasks';

/**
 * Returns the tasks that "the quote is sent" can mean, if it isn't clear that it's this one: the conversation can be about
 * another customer, or about a task to prepare a quote. Undefined if it's clear.
 */
export async function findSimilarTasks(
  { request, answer }: Pick<SearchTask, 'request' | 'answer'>,
  task: Row,
): Promise<readonly Row[] | undefined> {
  const { values, utterance, isContextConfirmed } = request;
  const [name] = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const isDone = valuesOf(values, BotEntity.COMPLETED_ENTITY).length > 0 && task._getResourceName() === TASKS;
  const isNamed = !name || foldText(utterance).includes(foldText(task.getPrimaryDisplayAttributeName()));
  const isSame = (row: Row) => row.getUniqueKey() === task.getUniqueKey();
  const latest = getLatestRows();
  if (!isDone || isNamed || isContextConfirmed || latest.some(isSame)) return undefined;
  const open = await getImpliedParams(TASKS, []);
  const thing = withoutArticle(name.originalString);
  const { rows } = await searchName({ resource: TASKS, words: thing, params: open, limit: MAX_COMPARED });
  const others = rows.filter((row) => !isSame(row));
  // "I've ordered the samples" is clear if only one task is about samples.
  if (others.length === 0) return undefined;
  const customer = getShownCustomer();
  const isOfOther = customer !== undefined && !findCommonOwner([task]);
  const isMeant = (row: Row) =>
    latest.some((each) => each.getUniqueKey() === row.getUniqueKey()) || findCommonOwner([row]) !== undefined;
  const similar = others.filter(isMeant);
  return similar.length > 0 || isOfOther ? [...similar, task] : undefined;
}
