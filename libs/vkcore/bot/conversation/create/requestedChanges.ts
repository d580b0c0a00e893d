import type { Row } from '../../../model/row.ts';
import { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { constructBotEntities } from '../../language/entities.ts';
import { loadEntityMap } from '../../language/entityMap.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { fieldsOf } from '../../language/objectMatches.ts';
import { formatData } from '../../language/params.ts';
import { removePhrases } from '../../language/phrases.ts';
import { resolveAttribute } from '../../transform/attributes.ts';
import { readParams } from '../../transform/params.ts';
import { runChangeScripts } from './changeScripts.ts';
import type { CreateField } from './createFields.ts';
import { isValid, readValue } from './readValue.ts';
import { findMainDate, readNewDates } from './saidValues.ts';

/** Finds the new value in "change the subject to Call Mary" or "mark it as complete". */
const newValuePattern = /\s(?:to|as)\s+(\S.*?)[.!]*$/i;

type NewValue = readonly [name: string, value: unknown];

/** Returns the field whose list of values contains the text, such as the status for "won" or "the won status". */
async function findByMeaning(
  resource: string,
  text: string,
  fields: readonly CreateField[],
): Promise<NewValue | undefined> {
  for (const { name, label, isLov, targetEntity } of fields) {
    if (!isLov || targetEntity) continue;
    const meaning = removePhrases(text, ['the', label]).toLowerCase();
    const list = await BotLovProvider.getInstance().getLov(resource, name);
    const entry = list.find(({ Meaning }) => String(Meaning).toLowerCase() === meaning);
    if (entry?.LookupCode !== undefined) return [name, entry.LookupCode];
  }
  return undefined;
}

/** Returns the value that completed tasks have after "mark it as done". */
async function findByCondition(
  resource: string,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<NewValue | undefined> {
  const request = Object.assign(new BotQueryRequest(), { resource, utterance: answer.query });
  const conditions = await readParams(constructBotEntities(answer, true), request, await loadEntityMap());
  const condition = conditions.find(({ id, operator }) => operator === 'equals' && hasField(id));
  return condition && [condition.id, condition.value];
}

/**
 * Applies a request such as "change the subject to Call Mary" or "make it Friday" to a record. Returns false if the
 * request has no new value for any of the fields. Rejects if a script refuses the change.
 */
export async function applyRequestedChange(
  row: Row,
  answer: IBotResponse,
  fields: readonly CreateField[],
): Promise<boolean> {
  const resource = row._getResourceName();
  const hasField = (name: string) => fields.some((field) => field.name === name);
  const text = newValuePattern.exec(answer.query)?.[1];
  const [word] = fieldsOf(constructBotEntities(answer, true));
  const name = text && word && (await resolveAttribute(word, resource, await loadEntityMap()));
  const field = fields.find((each) => each.name === name && !each.targetEntity);
  let change: NewValue | undefined;
  if (field && text && field.name !== (await findMainDate(row, hasField))) {
    const value = await readValue(field, { ...answer, query: text }, resource, '');
    if (value !== undefined && isValid(field, value)) change = [field.name, value];
  } else {
    const newDates = Object.entries(await readNewDates(row, answer, hasField));
    for (const [date, value] of newDates) row.put(date, value);
    if (newDates.length > 0) return true;
  }
  // Users confuse similar fields, as in "change its stage to won".
  change ??= text ? await findByMeaning(resource, text, fields) : undefined;
  change ??= await findByCondition(resource, answer, hasField);
  if (!change) return false;
  const [changedName, value] = change;
  const before = row.copy();
  row.put(changedName, formatData(row.getDefinition().getTypeDefinition(), changedName, value));
  await runChangeScripts(row, before, changedName);
  return true;
}
