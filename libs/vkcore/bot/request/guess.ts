import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, findNewName, matchesOf, textsOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { describesSomething } from '../language/ignoredWords.ts';
import { contactVerbs, hasWholeWord, hasWordStart, isSameName, singularOf } from '../language/phrases.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { readParams } from '../transform/params.ts';
import { newValueStart } from '../transform/selection.ts';
import { readOrder } from '../transform/transform.ts';
import { search } from './queries.ts';

const candidateTypes = ['accounts', 'contacts', 'opportunities'];
const activityTypes = ['appointments', 'tasks'];
/** Types whose records users rarely name. They're only searched if no record of a candidate type has the name. */
const otherTypes = [...activityTypes, 'leads'];
const isNoCustomer = (type: string) => !['accounts', 'contacts'].includes(type);
/** Maximum number of names to look up in an utterance. */
const MAX_NAMES = 4;

/** Maximum number of records with the same name that are compared. */
const MAX_NAMESAKES = 50;

export const newActivityTypes: readonly string[] = [...activityTypes, 'callReports'];

/** Returns the object types that have a record with this name. */
async function findTypesOf(name: string, types: readonly string[]): Promise<readonly string[]> {
  const words = name.toLowerCase();
  const found = await Promise.all(types.map((resource) => findNamed(words, resource, true)));
  // The "free" in "when is she free" isn't the beginning of "Freezer retrofit".
  const canBeOther = /^\p{Ll}+$/u.test(name);
  const isNamed = (row: Row) =>
    !canBeOther || [name, singularOf(name)].some((word) => hasWholeWord(row.getPrimaryDisplayAttributeName(), word));
  return types.filter((_, index) => found[index]?.some(isNamed));
}

/**
 * Returns the first type with a record that users describe by its name and customer, as in "the Mallow Creamery blast
 * chiller".
 */
async function findTypeByCustomer(description: string, types: readonly string[]): Promise<string | undefined> {
  const words = description.toLowerCase().split(/\s+/);
  if (words.length < 2) return undefined;
  for (const resource of types) {
    const { rows } = await search({ resource, words: description, limit: 5 });
    const isDescribed = (row: Row) =>
      words.some((word) => hasWordStart(row.getPrimaryDisplayAttributeName(), word)) &&
      words.every((word) => hasWordStart(Object.values(row.currentValues).join(' '), word));
    if (rows.some(isDescribed)) return resource;
  }
  return undefined;
}

/** With `isAnyOrder`, "Bandon blast chiller" also finds "Blast chiller, Bandon". */
async function findNamed(words: string, resource: string, isAnyOrder = false): Promise<readonly Row[]> {
  const { rows } = await search({ resource, words, limit: 5 });
  const phrases = isAnyOrder ? words.split(/\s+/) : [words];
  // The "two" in "two chillers" isn't the beginning of Twomey.
  const isIn = (name: string, phrase: string) =>
    [phrase, singularOf(phrase)].some((words) => (words.length > 3 ? hasWordStart : hasWholeWord)(name, words));
  return rows.filter((row) => phrases.every((phrase) => isIn(row.getPrimaryDisplayAttributeName(), phrase)));
}

/**
 * Returns the contact or account with this name. Undefined if there is none, if several have it, or if the search
 * fails.
 */
export const findCustomer = (name: string): Promise<Row | undefined> =>
  orElse('Failed to find a customer: ', undefined, async () => {
    const found = (
      await Promise.all(['contacts', 'accounts'].map((type) => findNamed(name.toLowerCase(), type)))
    ).flat();
    const exact = found.filter((row) => isSameName(row.getPrimaryDisplayAttributeName(), name));
    const matches = exact.length > 0 ? exact : found;
    return matches.length === 1 ? matches[0] : undefined;
  });

/**
 * Returns the object type of the record with this name, preferably `preferredType`. Also undefined if the search fails.
 */
export const findTypeByName = (name: string, preferredType = 'accounts'): Promise<string | undefined> =>
  orElse('Failed to find the type of a named record: ', undefined, async () => {
    const [type] = await findTypesOf(name, [...new Set([preferredType, ...candidateTypes])]);
    return type;
  });

/** Whether a name can only belong to a person, as in "call Ms Kerrigan". */
const isPersonName = (utterance: string, name: string): boolean =>
  ['mr', 'mrs', 'ms', 'miss', 'dr'].some((title) =>
    [title, `${title}.`].some((words) => ` ${utterance}`.toLowerCase().includes(` ${words} ${name.toLowerCase()}`)),
  );

/**
 * Returns the condition for contacts of the company with exactly this name. Without it, "the finance manager at Mallow
 * Creamery" can be that of Ballymore Creamery, which is in Mallow.
 */
async function findEmployer(name: string): Promise<readonly BotQueryParam[]> {
  const type = (await MetadataProvider.getInstance()).findType('contacts');
  const accountKey = type?.getRelationships().get('accounts')?.sourceKey;
  const { rows } = await search({ resource: 'accounts', words: name, limit: MAX_NAMESAKES });
  const companies = rows.filter((row) => isSameName(row.getPrimaryDisplayAttributeName(), name));
  const keys = companies.map((row) => row.getPrimaryKeyValue()).join(',');
  return accountKey && keys ? [new BotQueryParam(accountKey, companies.length > 1 ? 'in' : 'equals', keys)] : [];
}

/**
 * Searches for all names in "the service plan deal for Mallow" and "Tadhg Barry in Ennis", if there are such records.
 * In "move the visit to Friday with Marta", the second name isn't that of the record to change. Returns the condition
 * for the contacts of a company that the user has named.
 */
export async function joinNames(answer: IBotResponse, request: BotQueryRequest): Promise<readonly BotQueryParam[]> {
  const { resource, recordName, utterance, params, method, botResource } = request;
  const end = method === 'UPDATE' ? answer.query.search(newValueStart) : -1;
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).filter(
    // The request's utterance ends before the text of a note or message.
    ({ beginOffset }) => beginOffset < (end < 0 ? utterance.length || answer.query.length : end),
  );
  if (!resource || !recordName || botResource?.context || names.length < 2) return [];
  const words = names.map(({ value }) => value).join(' ');
  const isFound = async (text: string, conditions = params) =>
    (await search({ resource, words: text, params: conditions, limit: 1 })).rows.length > 0;
  return orElse('Failed to search for several names: ', [], async () => {
    // "The managing director of Dunmore Bakery" must not find those of other companies.
    const isOwner = ({ originalString }: FullMatch) =>
      namesOwner(utterance, originalString, ['at', 'of', 'with', 'in']);
    const company = names.find(isOwner);
    const employer = resource === 'contacts' && company ? await findEmployer(company.originalString) : [];
    const isExact = await isFound(words, [...params, ...employer]);
    // "Did we win the cold room with Lough Derg" is about that deal, even if it isn't won.
    if (isExact || (params.length > 0 && (await isFound(words, employer)))) {
      const isList = botResource?.isSingular === false;
      Object.assign(request, { recordName: words, params: isExact || isList ? params : [] });
      return employer;
    }
    // In "who's the boss at Kerrigan's", only the customer is known. The answer mentions the other words.
    // In "text Aoife the address of Kerrigan", the second name is part of the message.
    if (request.deviceAction && (await findCustomer(recordName))) return [];
    if (method === 'GET' && company && (await isFound(company.originalString, []))) {
      // Calling another contact instead would be wrong.
      request.recordName = request.deviceAction ? words : company.originalString;
      return employer;
    }
    // "Distilleries near Limerick" must not find all distilleries.
    const place = names.find(({ originalString }) => namesOwner(utterance, originalString, ['in', 'near', 'around']));
    const hasTown = place !== undefined && ['accounts', 'contacts'].includes(resource);
    if (method === 'GET' && hasTown && (await isFound(place.originalString, []))) {
      request.recordName = words;
      return [];
    }
    if (method !== 'GET' || (await isFound(recordName))) return employer;
    for (const { originalString } of names) {
      if (originalString === recordName || !(await isFound(originalString, []))) continue;
      request.recordName = originalString;
      return [];
    }
    return [];
  });
}

/**
 * Returns the part of a question's names that a record has, as in "what's the story with Ballymore". Undefined if there
 * is none, or if it's the whole name.
 */
async function findKnownName(answer: IBotResponse, name: string): Promise<string | undefined> {
  const names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const words = name.split(/\s+/);
  const ends = words.length > 1 ? [words.slice(1).join(' '), words.slice(0, -1).join(' ')] : [];
  const parts = [...names.filter((other) => other !== name), ...ends].filter((part) => /\p{L}{3}/u.test(part));
  for (const part of parts.slice(0, MAX_NAMES)) {
    if (describesSomething(part) && (await findTypesOf(part, candidateTypes)).length > 0) return part;
  }
  return undefined;
}

/**
 * Returns the words for the person in "the email of the buyer at Galway Oysters". Undefined if it's somebody's name.
 */
async function findDescribedPerson(answer: IBotResponse): Promise<string | undefined> {
  const names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  if (names.length < 2 || names.length > 3) return undefined;
  const found = await Promise.all(names.map((name) => findTypesOf(name, ['contacts', 'accounts'])));
  // "The bakery manager in Waterford" names no company.
  const isDescribed = found.some((types) => types.length === 0);
  const words = names.join(' ');
  return isDescribed && (await search({ resource: 'contacts', words, limit: 1 })).rows.length > 0 ? words : undefined;
}

/**
 * Returns the words before a place or company, as in "freezer retrofits in Galway" or "find caoimhe at Cahir Dairies".
 * Otherwise, the type would be that of the place, which is an account's. Undefined if no record is called that.
 */
async function findNameBeforePlace(answer: IBotResponse, { recordName, utterance }: BotQueryRequest) {
  const names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const [name] = names;
  const isPlace =
    recordName !== name && recordName && namesOwner(utterance, recordName, ['in', 'near', 'around', 'at', 'from']);
  if (!name || !isPlace || names.length !== 2) return undefined;
  const types = ['contacts', 'opportunities', ...otherTypes];
  return (await findTypesOf(name, types)).length > 0 ? name : undefined;
}

/**
 * Finds the record that the user describes by its name and customer, as in "what's the freezer retrofit for Mallow
 * Creamery worth". Otherwise, the answer would be about the customer.
 */
async function findWholeDescription(answer: IBotResponse, { utterance }: BotQueryRequest, types: readonly string[]) {
  const names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const [, customer] = names;
  if (names.length !== 2 || !customer || !namesOwner(utterance, customer, ['for', 'with', 'at', 'of']))
    return undefined;
  // "Is Seamus still at Dunmore Bakery" isn't about the task to call him.
  if ((await findTypesOf(names[0] ?? '', ['contacts'])).length > 0) return undefined;
  const name = names.join(' ');
  const type = await findTypeByCustomer(name, types.filter(isNoCustomer));
  return type ? { name, type } : undefined;
}

/** Finds the object type of a record when the user only says its name. The type must have the requested fields. */
export async function guessResourceByName(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  const { canGuessBotResource, requestedFields, deviceAction, method } = request;
  const isSearch = canGuessBotResource && method === 'GET' && !deviceAction && !requestedFields[0];
  request.recordName = (isSearch && (await findNameBeforePlace(answer, request))) || request.recordName;
  return guessTypeOfName(answer, request);
}

/** `isKnownName` says that a record is called that. Then, no other name is tried, and the search ends. */
async function guessTypeOfName(answer: IBotResponse, request: BotQueryRequest, isKnownName = false): Promise<void> {
  const { recordName, canGuessBotResource, requestedFields, deviceAction } = request;
  if (!recordName || !canGuessBotResource) return;
  const map = await loadEntityMap();
  const types = await MetadataProvider.getInstance();
  const employee = requestedFields.length > 0 && !deviceAction ? await findDescribedPerson(answer) : undefined;
  if (employee && (await resolveAttribute(requestedFields[0]?.id ?? '', 'contacts', map))) {
    Object.assign(request, { recordName: employee, resource: 'contacts', canGuessBotResource: false });
    request.botResource = { ...request.botResource, resource: 'contacts' };
    request.requestedFields = await Promise.all(
      requestedFields.map(async (field) => ({
        ...field,
        targetKey: await resolveAttribute(field.id, 'contacts', map),
      })),
    );
    return;
  }
  // Only types with the requested child items are possible, as in "the objectives of the site walk".
  const isOwner = (resource: string) => request.child && types.findType(resource)?.children.has(request.child);
  const allTypes = [...candidateTypes, ...otherTypes];
  const isPerson = isPersonName(request.utterance, recordName);
  const possible = isPerson
    ? ['contacts']
    : request.child
      ? allTypes.filter(isOwner)
      : deviceAction
        ? candidateTypes
        : allTypes;
  const areSuitable = await Promise.all(
    possible.map(async (resource) => {
      const fields = await Promise.all(requestedFields.map(({ id }) => resolveAttribute(id, resource, map)));
      return !fields.includes(undefined) && !(deviceAction && resource === 'opportunities');
    }),
  );
  const suitable = possible.filter((_, index) => areSuitable[index]);
  const findAmong = async (isOther: boolean) =>
    (
      await findTypesOf(
        recordName,
        suitable.filter((type) => otherTypes.includes(type) === isOther),
      )
    )[0];
  // Doesn't look for a task called "ask" in "who should I ask for".
  const isName = /\p{Lu}|\s/u.test(recordName);
  const whole = await findWholeDescription(answer, request, suitable);
  if (whole) request.recordName = whole.name;
  const namedType =
    whole?.type ??
    (await findAmong(false)) ??
    (isName ? await findAmong(true) : undefined) ??
    (await findTypeByCustomer(recordName, suitable.filter(isNoCustomer)));
  // The user can also ask for a field that the named record doesn't have.
  const resource = namedType ?? (requestedFields.length > 0 ? (await findTypesOf(recordName, possible))[0] : undefined);
  const isQuestion = request.method === 'GET' && !deviceAction;
  const knownName = resource || !isQuestion || isKnownName ? undefined : await findKnownName(answer, recordName);
  if (knownName) {
    request.recordName = knownName;
    return guessTypeOfName(answer, request, true);
  }
  if (!resource || resource === request.resource) return;
  request.resource = resource;
  request.botResource = { ...request.botResource, resource };
  // In "my next site visit", the name contains the type.
  const entities = constructBotEntities(answer, true);
  if (request.method === 'GET') request.furtherProcessing ??= await readOrder(entities, resource, map);
  // The conditions depend on the type: "open" limits deals, but not accounts.
  request.params =
    request.method === 'GET'
      ? await readParams(entities, request, map)
      : request.params.filter(({ id }) => types.findType(resource)?.getAttribute(id));
  request.requestedFields = await Promise.all(
    requestedFields.map(async (field) => ({ ...field, targetKey: await resolveAttribute(field.id, resource, map) })),
  );
}

/**
 * Finds words after a name that also describe one of the records with this name, as the "still house" in "the heat
 * recovery deal still house wait for the board". Without them, the note could get to another record. `end` is where
 * they end in the text.
 */
async function findFurtherNameWords(name: string, resource: string, text: string) {
  const { rows } = await search({ resource, words: name, limit: MAX_NAMESAKES });
  const none = { words: [] as readonly string[], end: 0 };
  if (rows.length < 2) return none;
  const spoken = [...text.matchAll(/[\p{L}\p{N}][\p{L}\p{N}’'&-]*/gu)];
  const isInside = (word: string) => /^(?:at|in|for|with|of|the|and)$/i.test(word);
  const countWords = (row: Row) => {
    const record = Object.values(row.currentValues).join(' ');
    const end = spoken.findIndex(([word]) => !isInside(word) && !hasWholeWord(record, word));
    return spoken.slice(0, end < 0 ? spoken.length : end).findLastIndex(([word]) => !isInside(word)) + 1;
  };
  const count = Math.max(...rows.map(countWords));
  const last = spoken[count - 1];
  if (!last) return none;
  const words = spoken.slice(0, count).flatMap(([word]) => (isInside(word) ? [] : [word]));
  const end = last.index + last[0].length;
  return { words, end: end + (/^[\s,;.:–-]+/.exec(text.slice(end))?.[0].length ?? 0) };
}

/**
 * Returns the text in "add a note to the deal they want to wait", where the record has no name. Undefined if there is
 * none.
 */
function findTextAfterType(answer: IBotResponse): string | undefined {
  const entities = constructBotEntities(answer, true);
  const [type] = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const isTarget =
    type &&
    /\bnotes? (?:to|on|for|about|with) (?:the|this|that|my|our|his|her|their) $/i.test(
      answer.query.slice(0, type.beginOffset),
    );
  if (!isTarget) return undefined;
  const text = answer.query.slice(type.endOffset).replace(/^[\s,;:.–-]+/, '');
  const start = answer.query.length - text.length;
  const isDate = matchesOf(entities, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY).some(
    ({ beginOffset }) => beginOffset === start,
  );
  // "The deal in Tralee" names the record.
  const isNamed = /^(?:in|at|for|with|from|of|by|called|named|about)\b/i.test(text);
  return describesSomething(text) && !isDate && !isNamed ? text : undefined;
}

/**
 * Separates the name from the text in a dictated note without punctuation, as in "note for mallow creamery ask for
 * jimmy at the gate".
 */
export async function findTextOfNote(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  const { child, method, noteText, recordName } = request;
  if (child !== 'Note' || method !== 'CREATE' || noteText) return;
  const textAfterType = findTextAfterType(answer);
  if (textAfterType) Object.assign(request, { noteText: textAfterType, recordName: undefined, utterance: '' });
  if (textAfterType || !recordName) return;
  const words = recordName.split(' ');
  const names = words.map((_, index) => words.slice(0, words.length - index).join(' '));
  for (const name of names.slice(0, 2 * MAX_NAMES)) {
    const [type] = await findTypesOf(name, [...candidateTypes, ...otherTypes]);
    if (!type) continue;
    const end = answer.query.indexOf(name) + name.length;
    const spokenText = answer.query.slice(end).replace(/^[\s,;.–-]+/, '');
    // In "a note to the reference visit bring the boots", the type belongs to the name.
    const isNamedByType = !['accounts', 'contacts'].includes(type);
    const text = isNamedByType
      ? spokenText.replace(/^(?:appointment|meeting|visit|call|opportunity|deal|lead|task)\b[\s,:;.–-]*/i, '')
      : spokenText;
    const withoutType = text.replace(/^(?:account|contact|customer|company|opportunity|deal|lead|task)\b/i, '');
    if (!describesSomething(withoutType)) return;
    const furtherWords = await findFurtherNameWords(name, type, text);
    const recordName = [name, ...furtherWords.words].join(' ');
    const noteText = text.slice(furtherWords.end);
    if (!describesSomething(noteText)) return;
    Object.assign(request, { recordName, noteText, utterance: answer.query.slice(0, end) });
    if (request.canGuessBotResource)
      Object.assign(request, { resource: type, botResource: { resource: type }, canGuessBotResource: false });
    // Ignores types in the note's text: "they close early" isn't about a deal.
    const [typeMatch] = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
    if (typeMatch && typeMatch.beginOffset > end)
      Object.assign(request, { resource: type, botResource: { resource: type } });
    return;
  }
}

/**
 * Finds the record that a note is about, if the note begins with the record's name, as in "note that Mallow Creamery
 * close early". In a conversation about an account, a note about a person still belongs to the account. Outside of
 * conversations, the name can be anywhere in the text. Ignores names that several records have.
 */
export async function findOwnerOfNote(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  const { noteText, recordName, resource, method } = request;
  if (!noteText || recordName || resource || method !== 'CREATE') return;
  const start = answer.query.lastIndexOf(noteText);
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const current = BotContextManager.getInstance().getContextRow()?._getResourceName();
  const isOwner = ({ beginOffset, originalString }: FullMatch) =>
    beginOffset === start ||
    (!current &&
      beginOffset > start &&
      (/^\p{Lu}/u.test(originalString) || namesOwner(answer.query, originalString, ['at', 'for', 'in', 'with'])));
  const name = names.find(isOwner)?.originalString;
  if (!name) return;
  const types = current ? [...new Set(['accounts', current])] : candidateTypes;
  const find = async () => (await Promise.all(types.map((type) => findNamed(name, type)))).flat();
  const found = await orElse('Failed to find the record of a note: ', [], find);
  const exact = found.filter((row) => isSameName(row.getPrimaryDisplayAttributeName(), name));
  const [owner, other] = exact.length > 0 ? exact : found;
  if (!owner || (other && exact.length === 0)) return;
  Object.assign(request, { resource: owner._getResourceName(), recordName: name });
}

/**
 * Returns the employee of a new activity's account whom the user has named, as in "I was at Mallow Creamery and met Una
 * Power, log a call". Undefined if there is none, or several.
 */
export function findNamedEmployee(
  answer: IBotResponse,
  accountKey: unknown,
  names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME),
): Promise<Row | undefined> {
  return orElse('Failed to find the contact of a new record: ', undefined, async () => {
    const type = (await MetadataProvider.getInstance()).findType('contacts');
    const employer = type?.getRelationships().get('accounts')?.sourceKey ?? '';
    const people = await Promise.all(names.slice(0, MAX_NAMES).map((name) => findNamed(name, 'contacts')));
    const employees = people.flat().filter((row) => String(row.get(employer)) === String(accountKey));
    return employees.length === 1 ? employees[0] : undefined;
  });
}

/** Returns the employees with the job that the user has named, as in "the plant manager of Dingle Farmhouse Cheese". */
export function findEmployeesByJob(answer: IBotResponse, accountKey: unknown): Promise<readonly Row[]> {
  const jobs = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).filter((name) =>
    /^\p{Ll}/u.test(name),
  );
  return orElse('Failed to find employees by job: ', [], async () => {
    const type = (await MetadataProvider.getInstance()).findType('contacts');
    const employer = type?.getRelationships().get('accounts')?.sourceKey ?? '';
    const jobField = await resolveAttribute('JobTitle', 'contacts', await loadEntityMap());
    if (!jobField || jobs.length === 0) return [];
    const { rows } = await search({
      resource: 'contacts',
      params: [new BotQueryParam(employer, 'equals', accountKey)],
    });
    return rows.filter((row) => jobs.some((job) => isSameName(String(row.get(jobField) ?? ''), job)));
  });
}

/** Returns the only employee with the job that the user has named. */
export async function findEmployeeByJob(answer: IBotResponse, accountKey: unknown): Promise<Row | undefined> {
  const found = await findEmployeesByJob(answer, accountKey);
  return found.length === 1 ? found[0] : undefined;
}

/**
 * Returns the only person with the job and company in "a task to ring the buyer at Fermoy Fish Market". The service
 * doesn't analyze the text of a task.
 */
export async function findDescribedEmployee(query: string): Promise<Row | undefined> {
  const [, job, company] =
    /\bthe (\p{Ll}+(?: \p{Ll}+){0,2}?) (?:at|in|of|from|for|over in) (\p{L}[\p{L}’'-]{2,}(?: \p{Lu}[\p{L}’'-]+)*)/u.exec(
      query,
    ) ?? [];
  if (!job || !company) return undefined;
  return orElse('Failed to find an employee by job and company: ', undefined, async () => {
    const jobField = await resolveAttribute('JobTitle', 'contacts', await loadEntityMap());
    const { rows } = await search({ resource: 'contacts', words: `${company} ${job}`, limit: MAX_NAMESAKES });
    const found = rows.filter((row) => jobField && isSameName(String(row.get(jobField) ?? ''), job));
    return found.length === 1 ? found[0] : undefined;
  });
}

/**
 * Whether an utterance consists of a contact's name. After a list of accounts, "Aoife Brennan" means the person, and
 * not the account whose main contact she is.
 */
export async function isOnlyPerson(utterance: string): Promise<boolean> {
  const name = utterance.trim();
  if (!/^\p{Lu}\S* \p{Lu}/u.test(name)) return false;
  const customer = await findCustomer(name);
  return customer?._getResourceName() === 'contacts' && isSameName(customer.getPrimaryDisplayAttributeName(), name);
}

/** Whether an utterance names an owner, as in "deals at Mallow Creamery" or "Mallow Creamery's deals". */
export function namesOwner(utterance: string, name: string, precedingWords: readonly string[]): boolean {
  const words = ` ${utterance.toLowerCase()} `;
  const isWhole = (phrase: string) => {
    const start = words.indexOf(phrase.toLowerCase());
    return start >= 0 && !/^\p{L}/u.test(words.slice(start + phrase.length));
  };
  return (
    precedingWords.some((word) => isWhole(` ${word} ${name}`)) ||
    [`${name}'s `, `${name}’s `].some((each) => words.includes(each.toLowerCase()))
  );
}

/**
 * Finds the customer among the names in a request for a new record. In "send price list to una power", only "una power"
 * is a customer.
 */
export async function findOwner(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  // In "a new customer: Moyne Ices, Galway", the second name is a town.
  if (request.resource === 'accounts') return;
  const newName = findNewName(answer)?.value;
  // In "new deal, cold room, Tralee Cider", the customer follows the name.
  const [, customer] = /,\s*([^,]*)$/.exec(String(newName ?? '')) ?? [];
  const names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).filter(
    (name) => name !== newName,
  );
  const { botResource, resource = '' } = request;
  // In "new lead Youghal Mills", the name can belong to a customer.
  const mayBeCustomer = ['leads', 'opportunities'].includes(resource) && !/\b(?:called|named)\b/i.test(answer.query);
  // In "new deal Westport Mills grain dryer", the name begins with the customer.
  const [firstNames] = /^\p{Lu}\S*(?: \p{Lu}\S*)+(?= \p{Ll})/u.exec(String(newName ?? '')) ?? [];
  // In "new lead for Glandore Inn, cold room for fish", the fish isn't the customer, even if the CRM doesn't know the
  // inn.
  const isNamed =
    ['leads', 'opportunities'].includes(resource) &&
    /^.*?\b(?:lead|deal|opportunity) (?:there\b|(?:for|with|from|at) (?:\p{Lu}|(?:them|him|her|it)\b))/u.test(
      answer.query,
    );
  const possibleNames = [
    customer ?? request.recordName,
    request.recordName,
    ...names.slice(0, MAX_NAMES),
    ...(mayBeCustomer && typeof newName === 'string' ? [newName] : []),
    ...(mayBeCustomer && firstNames ? [firstNames] : []),
  ].filter((name) => !isNamed || /\p{Lu}/u.test(name ?? ''));
  for (const recordName of new Set(possibleNames)) {
    const named = Object.assign(request.clone(), { recordName, botResource });
    await findOwnerByName(named);
    const isFound = named.botResource?.context?.resource !== undefined;
    if (isFound || request.botResource === botResource) request.botResource = named.botResource;
    if (isFound) return;
  }
}

/** Returns the only contact with this job, such as "the head distiller". Empty if several people have it. */
async function findByJob(job: string): Promise<readonly Row[]> {
  const field = await resolveAttribute('JobTitle', 'contacts', await loadEntityMap());
  const { rows } = await search({ resource: 'contacts', words: job });
  const matches = rows.filter((row) => field && isSameName(String(row.get(field)), job));
  return matches.length === 1 ? matches : [];
}

/**
 * Finds the owner of a new record, such as the company in "a contact for Adare Dairies" or the person in a task "to
 * call Ronan Kerrigan". The owner replaces the record in context. If several people have the name, the user is asked
 * which one they mean.
 */
export async function findOwnerByName(request: BotQueryRequest): Promise<void> {
  const { recordName, resource, botResource, utterance } = request;
  if (!recordName || !resource || botResource?.context) return;
  const name = recordName.toLowerCase();
  const isActivity = newActivityTypes.includes(resource);
  const isContacted = isActivity && namesOwner(utterance, name, contactVerbs);
  const isCapitalized = /\p{Lu}/u.test(recordName);
  // In "new lead, milk tank, Tralee Cider", the customer follows a comma.
  const isOwner =
    isContacted ||
    namesOwner(utterance, name, ['for', 'from', 'at', 'with', 'of', 'to', 'into']) ||
    (!isActivity && utterance.toLowerCase().includes(`, ${name}`));
  // In "a new lead at the fair, Adare Creamery", the customer has no preposition.
  if (!isOwner && !isActivity && (resource === 'accounts' || !isCapitalized)) return;
  // The "service" in "plan a service visit" isn't the opportunity "Service plan".
  const isDescription = !isCapitalized && (!isOwner || isActivity);
  const isPossible = (type: string) =>
    // In "a lead for them, cold room", the second part isn't a deal's name.
    !(type === 'opportunities' && resource === 'leads') &&
    (type === 'contacts' || (!isPersonName(utterance, name) && !(isDescription && type === 'opportunities')));
  const types =
    isOwner || isActivity ? candidateTypes.filter((type) => type !== resource && isPossible(type)) : ['accounts'];
  let ownerName = name;
  const findNamedOwners = async () => {
    const rows = (await Promise.all(types.map((type) => findNamed(ownerName, type)))).flat();
    const isPerson = namesOwner(utterance, `the ${ownerName}`, [...contactVerbs, 'with', 'for', 'to']);
    const canBeJob = rows.length === 0 && isActivity && isPerson;
    return canBeJob && types.includes('contacts') ? findByJob(ownerName) : rows;
  };
  const find = async () => {
    const rows = await findNamedOwners();
    if (rows.length > 0 || !name.includes(',')) return rows;
    // In "a deal for Dunmore Bakery, oven room cooling", the name ends at the comma.
    ownerName = name.slice(0, name.indexOf(','));
    return findNamedOwners();
  };
  // Activities can be created even if the search for the person fails.
  const found =
    isOwner && !isContacted ? await find() : await orElse(`Failed to find the owner of ${resource}: `, undefined, find);
  // Lowercase words aren't always names, such as "approval" in "send the price list for approval".
  const isName =
    !isCapitalized && found?.length !== 1 && (isActivity || utterance.toLowerCase().includes(`, ${name}`))
      ? isContacted || namesOwner(utterance, name, ['with'])
      : isOwner;
  // In "add a contact there, Mary Moran", the name is that of the new contact.
  const isNewPerson = resource === 'contacts' && utterance.toLowerCase().includes(`, ${name}`);
  if ((!isName || isNewPerson) && found?.length === 0) return;
  const exact = found?.filter((row) => isSameName(row.getPrimaryDisplayAttributeName(), ownerName)) ?? [];
  const [owner, ...others] = exact.length > 0 ? exact : (found ?? []);
  const isPerson = [owner, ...others].every((row) => row?._getResourceName() === 'contacts');
  // The "Galway" in "book a hotel in Galway" isn't the customer "Galway Oysters".
  const isWholeName = exact.length > 0 || !isActivity || ownerName.includes(' ');
  const isClear = isOwner || isPerson || (others.length === 0 && isWholeName);
  const context = {
    resource: isClear ? owner?._getResourceName() : undefined,
    utterance: recordName.slice(0, ownerName.length),
  };
  request.botResource = { resource, ...botResource, context };
}
