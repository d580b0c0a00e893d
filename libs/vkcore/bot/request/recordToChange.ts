import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { withDigits } from '../conversation/create/lengths.ts';
import { changesLengthTo, movesDate } from '../conversation/create/saidValues.ts';
import { activityTypes, constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { BotLovProvider } from '../language/lovs.ts';
import { fieldsOf } from '../language/objectMatches.ts';
import { addActivityParams, getImpliedParams } from '../language/params.ts';
import { hasWordStart } from '../language/phrases.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { movingVerbs } from '../transform/selection.ts';
import { getAssociatedNameField } from './applyContext.ts';
import { preferCustomers } from './customerRecords.ts';
import { search } from './queries.ts';
import { preferWholeWords, textOf } from './rows.ts';

/** Maximum number of records that are compared with the user's words. */
const MAX_COMPARED = 100;

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, VK_RECORD_NAME } = BotEntity;

/** Matches the words before the new value, as in "move the site visit to Friday". */
const beforeNewValue = /\s(?:to|as|until|by)\s(?!(?<=\b(?:visit|trip) to ).* to )/i;

/** Types of the records that users change without naming the type. */
const changedTypes = ['opportunities', 'leads', 'tasks', 'appointments'];

/** Returns the types that have all fields. Empty if customers have them, too. */
async function findTypesWith(fields: readonly string[]): Promise<readonly string[]> {
  const map = await loadEntityMap();
  const types = await MetadataProvider.getInstance();
  const canChange = async (type: string) => {
    const names = await Promise.all(fields.map((field) => resolveAttribute(field, type, map)));
    return names.every((name) => name && types.findType(type)?.getAttribute(name)?.updatable !== false);
  };
  const find = async (all: readonly string[]) => {
    const found = await Promise.all(all.map(canChange));
    return all.filter((_, index) => found[index]);
  };
  return (await find(['contacts', 'accounts'])).length > 0 ? [] : find(changedTypes);
}

/** Returns the types whose records can have a value such as "completed" or "won". */
async function findTypesWithValue(value: string): Promise<readonly string[]> {
  const types = await MetadataProvider.getInstance();
  const isListed = async (type: string) => {
    const names = [...(types.findType(type)?.attributes.values() ?? [])].flatMap(({ name, lov }) =>
      lov ? [name] : [],
    );
    const lists = await Promise.all(names.map((name) => BotLovProvider.getInstance().getLov(type, name)));
    // "Completed" means the status "Complete".
    const meanings = lists.flat().map(({ Meaning }) => String(Meaning).toLowerCase());
    return meanings.some((meaning) => [meaning, `${meaning}d`].includes(value.toLowerCase()));
  };
  const found = await Promise.all(changedTypes.map(isListed));
  return changedTypes.filter((_, index) => found[index]);
}

/**
 * Returns the types that a change can be about, the most likely first. Without a type in the utterance, the new value
 * decides: only appointments have a time, and "to the 6th" is rather about an appointment than about a deal.
 */
export async function findPossibleTypes(answer: IBotResponse, request: BotQueryRequest): Promise<readonly string[]> {
  const { resource, canGuessBotResource, resourceOriginalString: spokenType = '' } = request;
  const isNamed = spokenType && !movingVerbs.split('|').includes(spokenType.toLowerCase());
  if (resource && isNamed && !canGuessBotResource) return [resource];
  const entities = constructBotEntities(answer, true);
  const fields = fieldsOf(entities);
  const [separator = ''] = beforeNewValue.exec(answer.query) ?? [];
  const valueStart = separator ? answer.query.search(beforeNewValue) + separator.length : answer.query.length;
  const [value = ''] = answer.query.slice(valueStart).split(/[\s.!]*(?:$|,| and )/i);
  if (fields.length > 0) {
    const types = await findTypesWith(fields);
    // Many types have a status, but only deals can be lost.
    const withValue = types.length > 1 && value ? await findTypesWithValue(value) : [];
    return withValue.length > 0 ? types.filter((type) => withValue.includes(type)) : types;
  }
  const hasNew = (entity: string) => matchesOf(entities, entity).some(({ beginOffset }) => beginOffset >= valueStart);
  if (hasNew(TIME_ENTITY) || changesLengthTo(answer.query)) return ['appointments'];
  if (hasNew(DATE_ENTITY)) return ['appointments', 'tasks', 'opportunities'];
  if (hasNew(DURATION_ENTITY)) return ['opportunities', 'tasks', 'appointments'];
  // "Push the boning hall one by two days"
  if (movesDate(answer.query))
    return /\bmonths?\b/i.test(answer.query)
      ? ['opportunities', 'appointments']
      : ['appointments', 'tasks', 'opportunities'];
  // Users cancel appointments, but delete tasks.
  if (/^cancell?ed\b/i.test(value)) return ['appointments'];
  return value ? findTypesWithValue(value) : [];
}

/**
 * Returns a record's text without the names of its deal and lead. "Move the tunnel freezer" is about the deal, and not
 * about a visit for it.
 */
function ownTextOf(row: Row): string {
  const type = row.getDefinition().getTypeDefinition();
  const names = ['opportunities', 'leads'].map((each) => {
    const key = type.getReferences().get(each)?.sourceKey;
    return key && getAssociatedNameField(type, key);
  });
  const values = Object.entries(row.currentValues).filter(([name]) => !names.includes(name));
  return values.map(([, value]) => value).join(' ');
}

/** Conditions for records that are already closed. Users also move a visit of today that they have missed. */
const getLooseParams = (resource: string): readonly BotQueryParam[] =>
  resource === 'appointments'
    ? [
        new BotQueryParam('ActivityStartDate', 'gte', new Date(new Date().setHours(0, 0, 0, 0)).toISOString()),
        new BotQueryParam('StatusCode', 'notequals', 'CANCELED'),
      ]
    : [];

/**
 * Returns the records on the day that the user says before the new value, as in "move my quote review on the 11th to
 * the 13th". Returns all of them if there is no such day, or none of them is on it.
 */
function preferSpokenDay(rows: readonly Row[], answer: IBotResponse, end: number): readonly Row[] {
  const entities = constructBotEntities(answer, true);
  const index = matchesOf(entities, DATE_ENTITY).findIndex(({ endOffset }) => endOffset <= end);
  const day = valuesOf(entities, DATE_ENTITY)[index];
  if (!isObject(day)) return rows;
  const isOnDay = (row: Row) =>
    ['ActivityStartDate', 'DueDate', 'EffectiveDate'].some((name) => {
      const moment = toInstant(row.get(name));
      return moment >= Number(day.startDate) && moment <= Number(day.endDate);
    });
  const found = rows.filter(isOnDay);
  return found.length > 0 ? found : rows;
}

/**
 * Leaves out records of other companies: "the visit to Mallow Creamery" isn't the one to Ballymore Creamery in Mallow,
 * although that record contains all words.
 */
async function leaveOutOtherCompanies(rows: readonly Row[], phrases: readonly string[]): Promise<readonly Row[]> {
  let found = rows;
  for (const phrase of phrases.filter((each) => /^\p{Lu}.* /u.test(each))) {
    const hasPhrase = (row: Row) =>
      Object.values(row.currentValues).some((value) => hasWordStart(String(value), phrase));
    if (found.every(hasPhrase)) continue;
    const { rows: companies } = await search({ resource: 'accounts', words: phrase, limit: 5 });
    if (companies.some((company) => hasWordStart(company.getPrimaryDisplayAttributeName(), phrase)))
      found = found.filter(hasPhrase);
  }
  return found;
}

export interface NamedRecords {
  readonly resource: string;
  /** True if the records only contain a part of the name. The user has to confirm even a single one. */
  readonly isUncertain?: boolean;
  readonly rows: CollectionOfRows;
}

/**
 * Finds the records that the user can mean in a change such as "move the boning hall one to Friday". They contain all
 * words of the name. If there are none, returns those that contain a part of it, so that the user can choose. Undefined
 * if the request names no record, or if none is found.
 */
export async function findNamedRecords(
  answer: IBotResponse,
  request: BotQueryRequest,
): Promise<NamedRecords | undefined> {
  const end = answer.query.search(beforeNewValue);
  const phrases = matchesOf(constructBotEntities(answer, true), VK_RECORD_NAME)
    .filter(({ beginOffset }) => end < 0 || beginOffset < end)
    .map(({ originalString }) => originalString.trim())
    // "Change the time of the reference visit"
    .filter((phrase) => !/^(?:time|name|title|start|end|length|details?|thing|one)$/i.test(phrase));
  const isOfCustomer = /\bwith\b/i.test(answer.query.slice(0, end < 0 ? undefined : end));
  const types = phrases.length > 0 ? await findPossibleTypes(answer, request) : [];
  if (types.length === 0) return undefined;
  const find = async (resource: string, text: string, isAnyStatus = false): Promise<readonly Row[]> => {
    const spoken = request.resource === resource ? request.params : [];
    const loose = spoken.length > 0 ? [] : getLooseParams(resource);
    const implied = isAnyStatus ? loose : await getImpliedParams(resource, spoken);
    const params = addActivityParams(resource, [...spoken, ...implied]);
    const words = text.split(/\s+/);
    // "The meeting with Gerard" can have any subject, and the search for words leaves out the customers of activities.
    const searchedWords = { words: isOfCustomer && activityTypes.includes(resource) ? undefined : text };
    const { rows } = await search({ resource, ...searchedWords, params, isList: true, limit: MAX_COMPARED });
    // The search also finds "house" in "Smokehouse".
    const hasWords = (row: Row) => words.every((word) => hasWordStart(textOf(row), word));
    const named = await leaveOutOtherCompanies(rows.filter(hasWords), phrases);
    if (!searchedWords.words) return preferWholeWords(named, words);
    if (named.length > 0 || (rows.length > 0 && phrases.length === 1))
      return preferWholeWords(named.length > 0 ? named : rows, words);
    // No single field contains all words of "the blast chiller at Dunmore".
    for (const phrase of phrases.length > 1 ? phrases : []) {
      const found = await search({ resource, words: phrase, params, isList: true, limit: MAX_COMPARED });
      const both = found.rows.filter(hasWords);
      if (both.length > 0) return preferWholeWords(both, words);
    }
    if (rows.length > 0 || !activityTypes.includes(resource)) return preferWholeWords(rows, words);
    // The search for words leaves out the customers of activities.
    const all = await search({ resource, params, limit: MAX_COMPARED });
    return preferWholeWords(await leaveOutOtherCompanies(all.rows.filter(hasWords), phrases), words);
  };
  const toResult = (resource: string, rows: readonly Row[]): NamedRecords => ({
    resource,
    rows: Object.assign(new CollectionOfRows(), {
      rows: [...preferCustomers(preferSpokenDay(rows, answer, end))],
      querySuccessful: true,
    }),
  });
  return orElse('Failed to find the record to change: ', undefined, async () => {
    const name = phrases.join(' ');
    const candidates: (readonly [type: string, rows: readonly Row[]])[] = [];
    for (const words of new Set([name, withDigits(name)])) {
      for (const type of types) {
        const rows = await find(type, words);
        const hasWords = (text: string) => words.split(/\s+/).every((word) => hasWordStart(text, word));
        const own = rows.filter((row) => hasWords(ownTextOf(row)));
        const named = own.filter((row) => hasWords(row.getPrimaryDisplayAttributeName()));
        if (own.length > 0) return toResult(type, named.length > 0 && !isOfCustomer ? named : own);
        if (rows.length > 0) candidates.push([type, rows]);
      }
    }
    const [firstCandidate] = candidates;
    if (firstCandidate) return toResult(...firstCandidate);
    // "We lost the service plan in Youghal" can be about a deal that is already closed.
    for (const type of types.filter((each) => each !== 'tasks')) {
      const rows = phrases.length > 1 || type === 'appointments' ? await find(type, name, true) : [];
      if (rows.length > 0) return toResult(type, rows);
    }
    // In "the compressor exchange in store seven", no record has all words.
    const [type] = types;
    // Otherwise, records of other types with similar names would be found.
    if (type && request.canGuessBotResource) Object.assign(request, { resource: type, canGuessBotResource: false });
    if (!type || types.length > 1 || phrases.length < 2) return undefined;
    for (const phrase of phrases) {
      const rows = await find(type, phrase);
      if (rows.length > 0) return { ...toResult(type, rows), isUncertain: true };
    }
    return undefined;
  });
}
