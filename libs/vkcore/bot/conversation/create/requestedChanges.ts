import type { Row } from '../../../model/row.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../../contract/botQueryResult.ts';
import type { FullMatch } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { toSameScale } from '../../language/amounts.ts';
import { isWithin, matchesOf, selectEntities, valuesOf } from '../../language/entities.ts';
import { getEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { formatData } from '../../language/params.ts';
import { isTopicWord } from '../../language/pronouns.ts';
import { createNotUnderstood } from '../../request/notUnderstood.ts';
import { changeOwner } from '../../request/owner.ts';
import { resolveAttribute } from '../../transform/attributes.ts';
import { readConditions } from '../../transform/params.ts';
import { runChangeScripts } from './changeScripts.ts';
import type { CreateField } from './createFields.ts';
import { findMainDate, readNewDates } from './newDates.ts';
import { isValid, readValue } from './readValue.ts';

const wordsOf = ({ originalString }: FullMatch) => originalString.trim();

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, SHIFT_ENTITY, NUMBER_ENTITY, NEW_VALUE_ENTITY, NOTHING_ENTITY } =
  BotEntity;

type NewValue = readonly [name: string, value: unknown];

/** Returns the field whose list of values contains the text, such as the status in "mark it as lost". */
async function findByMeaning(
  resource: string,
  text: string,
  fields: readonly CreateField[],
): Promise<NewValue | undefined> {
  for (const { name, isLov, targetEntity } of fields) {
    if (!isLov || targetEntity) continue;
    const list = await BotLovProvider.getInstance().getLov(resource, name);
    const entry = list.find(({ Meaning }) => String(Meaning).toLowerCase() === text.toLowerCase());
    if (entry?.LookupCode !== undefined) return [name, entry.LookupCode];
  }
  return undefined;
}

/** Returns the value that records have after "mark it as done", according to the conditions for such records. */
async function findByCondition(
  resource: string,
  { values }: BotQueryRequest,
  fields: readonly CreateField[],
): Promise<NewValue | undefined> {
  const { params } = await readConditions(values, { resource, isElastic: true, isNew: true }, await loadEntityMap());
  // Users can't check a change that the form doesn't show.
  const isShown = (id: string) => fields.some(({ name }) => name === id);
  const condition = params.find(({ id, operator }) => operator === 'equals' && isShown(id));
  return condition && [condition.id, condition.value];
}

async function readNewValue(
  resource: string,
  request: BotQueryRequest,
  fields: readonly CreateField[],
): Promise<NewValue | undefined> {
  const { values } = request;
  const text = request.text ?? request.newValueText ?? '';
  // "Make it 50k"
  const changedField = request.changedField ?? (valuesOf(values, NUMBER_ENTITY).length > 0 ? 'Amount' : undefined);
  if (!changedField) return (await findByCondition(resource, request, fields)) ?? findByMeaning(resource, text, fields);
  const name = await resolveAttribute(changedField, resource, await loadEntityMap());
  const field = fields.find((each) => each.name === name && !each.targetEntity);
  const value = field && (await readValue(field, { text, values }, resource, ''));
  return field && value !== undefined && isValid(field, value) ? [field.name, value] : undefined;
}

/** Returns a request for each change in a sentence such as "make it urgent and due Friday". */
function splitChanges(request: BotQueryRequest): readonly BotQueryRequest[] {
  const newValues = matchesOf(request.values, NEW_VALUE_ENTITY);
  if (newValues.length < 2) return [request];
  return newValues.map((newValue) => {
    const mentionedNames = request.mentionedNames.filter((name) => isWithin(name, [newValue]));
    return Object.assign(request.clone(), {
      newValueText: newValue.originalString.trim(),
      values: selectEntities(request.values, (match) => isWithin(match, [newValue])),
      mentionedNames,
      newOwner: mentionedNames.length > 0 ? request.newOwner : undefined,
    });
  });
}

/**
 * Applies changes such as "make it Friday" or "change the priority to high" to a record. Returns false, and changes
 * nothing, if the record can't have all new values. Rejects if a script refuses a change.
 */
export async function applyRequestedChanges(
  row: Row,
  request: BotQueryRequest,
  fields: readonly CreateField[],
): Promise<boolean> {
  const before = row.copy();
  for (const change of splitChanges(request)) {
    if (await applyChange(row, change, fields)) continue;
    row.setCurrentValues(before.currentValues);
    return false;
  }
  return true;
}

/** Says why a record can't have the new values: the day isn't clear, or the words mean none of its values. */
export async function refuseChanges(row: Row, request: BotQueryRequest, words: string): Promise<BotQueryResult> {
  const dates = await readNewDates(row, request.values, request.changedField === 'EndDate');
  const [day = words] = matchesOf(request.values, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).map(wordsOf);
  if (dates !== 'unclear') return createNotUnderstood([words]);
  const hasTime = (await resolveAttribute('StartDate', row._getResourceName(), await loadEntityMap())) !== undefined;
  return createNotUnderstood([day], hasTime ? 'unclear_time' : 'unclear_day');
}

/** Returns false if the field must have a value. That includes the times of appointments. */
async function clearField(row: Row, name: string | undefined, fields: readonly CreateField[]): Promise<boolean> {
  const field = fields.find((each) => each.name === name);
  if (!field || field.mandatory || /time/i.test(field.type)) return false;
  const before = row.copy();
  row.put(field.name, row.isNewRow() ? undefined : null);
  await runChangeScripts(row, before, field.name);
  return true;
}

/** Lets a canceled appointment take place again when it gets a new time. */
async function reopen(row: Row): Promise<void> {
  const mapping = getEntityMapping(BotEntity.CANCELED_ENTITY, row._getResourceName(), await loadEntityMap());
  const { attribute = '', defaultValue } = mapping?.params?.[0] ?? {};
  const status = row.getDefinition().getTypeDefinition().getAttribute(attribute);
  if (status?.defaultValue && row.get(attribute) === defaultValue) row.put(attribute, status.defaultValue);
}

/**
 * Adds what a record is about to its subject, instead of replacing it: "call Lucia" > "it's about the dock doors". Replaces
 * an earlier addition.
 */
function explain(subject: string, { fieldWords = '', text, newValueText }: BotQueryRequest): string {
  const [errand = subject] = subject.split(` ${fieldWords} `);
  return `${errand} ${fieldWords} ${text ?? newValueText}`;
}

async function applyChange(row: Row, request: BotQueryRequest, fields: readonly CreateField[]): Promise<boolean> {
  const resource = row._getResourceName();
  const { changedField, values } = request;
  const name = changedField && (await resolveAttribute(changedField, resource, await loadEntityMap()));
  if (valuesOf(values, NOTHING_ENTITY).length > 0) return clearField(row, name ?? (await findMainDate(row)), fields);
  const isMoved = valuesOf(values, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, SHIFT_ENTITY).length > 0;
  const isEnd = changedField === 'EndDate';
  if (isMoved && (!changedField || isEnd || name === (await findMainDate(row)))) {
    const newDates = await readNewDates(row, values, isEnd);
    if (!newDates || newDates === 'unclear') return false;
    for (const [date, value] of Object.entries(newDates)) row.put(date, value);
    await reopen(row);
    return true;
  }
  const isMovedTo = request.newOwner !== undefined || request.mentionedNames.length > 0;
  if (isMovedTo && (await changeOwner(row, request, name))) return true;
  const change = await readNewValue(resource, request, fields);
  if (!change) return false;
  const [changedName, spokenValue] = change;
  const isAmount =
    typeof spokenValue === 'number' &&
    changedName === (await resolveAttribute('Amount', resource, await loadEntityMap()));
  const isExplained = isTopicWord(request.fieldWords) && row.get(changedName);
  const value = isAmount
    ? toSameScale(spokenValue, Number(row.get(changedName)), request.values)
    : isExplained
      ? explain(String(row.get(changedName)), request)
      : spokenValue;
  const before = row.copy();
  row.put(changedName, formatData(row.getDefinition().getTypeDefinition(), changedName, value));
  await runChangeScripts(row, before, changedName);
  return true;
}
