import { Mentions } from '../context/mentions.ts';
import { type BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf, valuesOf } from '../language/entities.ts';
import { isOnWord, isReplacement } from '../language/pronouns.ts';
import { canBeDay } from '../transform/selection.ts';
import { isDay } from './continueList.ts';
import { hasListedDays } from './listedDays.ts';
import { getUnmetQuestion } from './listedRecords.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { getLastAnswer, getLists, getSelectedRow, listNumbered } from './references.ts';
import type { SearchTask } from './searchTask.ts';

/** Whether "and on the first" is a day. After "who's the contact on the third one", it's a record of the list. */
const isOnDay = ({ values }: BotQueryRequest): boolean =>
  textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isOnWord) &&
  canBeDay(values) &&
  !(Number(getLastAnswer()?.request.index) >= 0);

/** Whether the last answer was a list of notes or other items of a record. Users can't choose these by number. */
function showsItems(): boolean {
  const { how, contexts } = Mentions.getInstance().selected ?? {};
  const child = how === 'shown' ? contexts?.[0]?.request.child : undefined;
  return child !== undefined && (getSelectedRow()?.getChildRowCount(child) ?? 0) > 0;
}

/**
 * Whether the last answer was empty, so that it has no first record. But after a list of contacts, and no deals, numbers
 * still refer to the contacts.
 */
function isFilteredOut(): boolean {
  const [missing] = Mentions.getInstance().missing;
  const lists = getLists().filter((list) => Number(list.getRows()?.rows.length) > 1);
  const isOther = lists.length > 0 && lists.every(({ resource }) => resource !== missing?.response.resource);
  return missing !== undefined && !isOther;
}

/** Whether the user corrects a day or time: after a saved appointment, "no, the 20th" isn't an item of an earlier list. */
function isNewMoment({ values }: BotQueryRequest, isMissing: boolean): boolean {
  const isCorrection = textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isReplacement);
  const hasMoment = valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.TIME_ENTITY).length > 0;
  return (
    isCorrection && hasMoment && getSelectedRow() !== undefined && (isMissing || Mentions.getInstance().isJustSaved)
  );
}

/** Refuses a number if there's no such record on screen. A number that can be a day becomes a condition for the list. */
export function checkNumber({ request }: SearchTask): BotQueryResult | undefined {
  const { index, indexWords, utterance } = request;
  if (index < 0) return undefined;
  // After the notes of a deal, "the notes of the second deal" are still those of a deal.
  const isItem = showsItems() && !(request.child ?? request.resource);
  const isMissing = isFilteredOut() || isItem || listNumbered(index).length === 0;
  if (isNewMoment(request, isMissing)) {
    const change = { intentType: 'UPDATE_SALES_RECORDS', method: 'UPDATE', newValueText: utterance };
    Object.assign(request, { ...change, index: -1, userSelection: undefined });
    return undefined;
  }
  // After "what do I have on the 13th", "and the 14th" is a day.
  if ((isMissing && hasListedDays() && isDay({ request })) || isOnDay(request)) {
    Object.assign(request, { index: -1, intentType: 'FILTER_SALES_RECORDS' });
    return undefined;
  }
  // After the answer that there's no next appointment, "the last one" is the one before today.
  const isPrevious = index === LAST && getUnmetQuestion() !== undefined;
  // The assistant can't delete records, whichever it is.
  if (!isMissing || isPrevious || request.intentType === 'DELETE_SALES_RECORDS') return undefined;
  return createNotUnderstood(
    [indexWords ?? utterance],
    getLists().length > 0 && !isItem ? 'not_in_list' : 'not_understood',
  );
}
