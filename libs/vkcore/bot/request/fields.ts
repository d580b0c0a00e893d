import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager, refersTo } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, BotQueryRequest, type RequestedField } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { participants } from '../conversation/create/participants.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { BotLovProvider } from '../language/lovs.ts';
import { getImpliedParams } from '../language/params.ts';
import { processRequestedField } from '../transform/attributes.ts';
import { executeQuery, fetchDetailByPrimaryKey, fetchDetailRow, search, unknownRequest } from './queries.ts';
import { hasCustomer, onlyRow } from './rows.ts';
import { logBotUsage } from './usage.ts';

const { REQUESTED_FIELD } = BotUserActionType;
const START_DATE = 'ActivityStartDate';

const info = (text: string) => VKCoreLogger.getLogger().info(text);

/**
 * Creates the answer to questions such as "what is her phone number?". If `field` is undefined, the screen says that
 * there is no field with this name.
 */
export async function handleRequestedFields(
  field: RequestedField | undefined,
  resource: string,
  request: Pick<BotQueryRequest, 'resourceOriginalString'>,
  value: unknown,
  row?: Row,
): Promise<RequestedFieldUserAction> {
  const action = new RequestedFieldUserAction(REQUESTED_FIELD);
  action.resourceSingular = request.resourceOriginalString;
  action.resource = resource;
  const name = field?.targetKey;
  const attribute = name ? (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(name) : undefined;
  if (!name || !attribute) return action;
  action.field = name;
  action.fieldValue = value;
  action.fieldLabel = attribute.label;
  action.fieldType = attribute.type;
  action.isLov = attribute.lov !== undefined;
  if (!attribute.lov) return action;
  const lists = BotLovProvider.getInstance();
  const list = row ? await lists.getLovOf(row, name) : await lists.getLov(resource, name);
  const displayAttribute = attribute.lov.displayAttributes[0] ?? 'Meaning';
  const codeAttribute = attribute.lov.attributeMap.find(({ target }) => target === name)?.source ?? 'LookupCode';
  const found = list.find((entry) => isObject(entry) && Reflect.get(entry, codeAttribute) === value);
  const meaning: unknown = found && Reflect.get(found, displayAttribute);
  if (typeof meaning === 'string') action.lovMeaning = meaning;
  return action;
}

/**
 * Returns the mobile number for "what's his number", if a person has no other number, or if the user has just changed
 * it.
 */
async function findOtherNumber(
  row: Row,
  field: RequestedField,
  utterance: string,
): Promise<RequestedField | undefined> {
  const isAnyNumber = field.id === 'PhoneNumber' && !/\b(?:office|work|landline|direct)\b/i.test(utterance);
  const { key, values = {} } = BotContextManager.getInstance().valuesBefore ?? {};
  if (!isAnyNumber) return undefined;
  const mobile = await processRequestedField({ id: 'MobileNumber' }, row._getResourceName(), await loadEntityMap());
  if (!mobile.targetKey) return undefined;
  const isJustChanged = key === row.getUniqueKey() && mobile.targetKey in values;
  return (isJustChanged || !(await readField(row, field))) && (await readField(row, mobile)) ? mobile : undefined;
}

/** Answers a question about fields of the record that was found. */
export async function processRequestedFields(
  request: BotQueryRequest,
  found: CollectionOfRows | undefined,
  result: BotQueryResult,
  _answer?: IBotResponse,
): Promise<BotQueryResult> {
  if (request.requestedFields.length === 0) {
    if (request.isFieldQuery) {
      result.userAction = await handleRequestedFields(undefined, request.resource ?? '', request, undefined);
    }
    return result;
  }
  const row = found?.rows[0];
  if (!row) throw unknownRequest(request.resource, 'Need to have one row to make this request');
  const ownType = row.getDefinition().getTypeDefinition().getResourceName();
  const map = await loadEntityMap();
  const params: BotQueryParam[] = [];
  let resource = ownType;
  for (const requestedField of request.requestedFields) {
    const namedField = requestedField.targetKey
      ? requestedField
      : await processRequestedField(requestedField, ownType, map);
    const field = (await findOtherNumber(row, namedField, request.utterance)) ?? namedField;
    // After "when did we last talk to them", the main contact could be somebody else.
    const isAboutLast = /\bwho (?:was (?:it|that) with|did (?:i|we) (?:talk|speak) to)\b/i.test(request.utterance);
    const lastContact =
      isAboutLast && ownType === 'accounts'
        ? await processRequestedField({ id: 'LastContact' }, ownType, map)
        : undefined;
    if (lastContact && (await showLastMeeting(row, result, request, lastContact))) return result;
    const isAboutMeeting = /^Last(?:Contact|Meeting)$/.test(field.id);
    const partner = isAboutMeeting ? await findPartner(row, request.utterance) : undefined;
    if (partner && (await showLastMeeting(partner, result, request, field))) {
      const isUnknown = result.getRows()?.rows.length === 0 && partner._getResourceName() === 'contacts';
      return (isUnknown && (await answerWithCompany(partner, request, result))) || result;
    }
    // A meeting has no phone number, but its contact does. "Is she a customer" asks for the type of her company.
    const owners = ['contacts', 'accounts'].filter((type) => type !== ownType);
    for (const type of field.targetKey ? [] : owners) {
      const ofOwner = await answerWithOwner(row, type, requestedField, request, result);
      if (ofOwner) return ofOwner;
    }
    const ownValue = await readField(row, field);
    // "Who is it for" also asks for the company.
    const account = requestedField.id === 'Contact' && !ownValue && /\bfor\b/i.test(request.utterance);
    const accountField = account ? await processRequestedField({ id: 'Account' }, ownType, map) : undefined;
    if (accountField?.targetKey) {
      result.userAction = await handleRequestedFields(
        accountField,
        ownType,
        request,
        await readField(row, accountField),
      );
      return Object.assign(result, { resource: ownType });
    }
    const value = ownValue;
    // The subject answers "what is it about" for a meeting without a description.
    if (requestedField.id === 'Description' && !value && /\babout\b/i.test(request.utterance)) {
      result.setRows(ownType, onlyRow(row));
      return Object.assign(result, { resource: ownType });
    }
    const people = requestedField.id === 'Contact' ? await findParticipants(row) : undefined;
    if (people) {
      const parentRecordName = row.getPrimaryDisplayAttributeName();
      result.setAllRows(new Map([['contacts', people]]));
      return Object.assign(result, { resource: 'contacts', parentResource: ownType, parentRecordName });
    }
    if (field.type !== 'key') {
      if (requestedField.id === 'Contact') await rememberContact(row);
      result.userAction = await handleRequestedFields(field, ownType, request, value, row);
      result.resource = ownType;
      return result;
    }
    info('Requested fields is a key, so preparing to make a related rest query...');
    resource = field.targetResource ?? resource;
    if (value === undefined || value === null || value === '') return showEmptyList(result, resource);
    if (field.targetKey) params.push(new BotQueryParam(field.targetKey, 'equals', value, -1));
  }
  return answerWithRecord(request, params, resource, result);
}

/** Returns the contacts of an appointment with several, for "who is coming". Undefined for other records. */
async function findParticipants(row: Row): Promise<CollectionOfRows | undefined> {
  if (row._getResourceName() !== 'appointments') return undefined;
  return orElse('Failed to read the participants of an appointment: ', undefined, async () => {
    const [whole] = (await fetchDetailRow(row.currentValues, 'appointments')).rows;
    const count = whole?.getDefinition().children.has(participants) ? whole.getChildRowCount(participants) : 0;
    const keys = Array.from({ length: count }, (_, index) => whole?.getChildRow(participants, index)?.ContactId);
    const main = whole?.get('PrimaryContactId');
    const all = [...new Set([main, ...keys].filter(Boolean).map(String))];
    if (all.length < 2) return undefined;
    const primaryKey = (await MetadataProvider.getInstance()).findType('contacts')?.primaryKey ?? '';
    const found = await search({ resource: 'contacts', params: [new BotQueryParam(primaryKey, 'in', all.join(','))] });
    return found.rows.length > 1 ? found : undefined;
  });
}

/** Returns the company or person whom "when did I last see them" means. For a deal, that's its customer or contact. */
async function findPartner(row: Row, utterance: string): Promise<Row | undefined> {
  if (['accounts', 'contacts'].includes(row._getResourceName())) return row;
  const resource = /\b(?:he|him|she|her)\b/i.test(utterance) ? 'contacts' : 'accounts';
  return (await fetchReferred(resource, row))?.rows[0];
}

/** Fetches the record of a type to which another record refers, such as the main contact of an account. */
async function fetchReferred(resource: string, row: Row): Promise<CollectionOfRows | undefined> {
  const key = row.getDefinition().getTypeDefinition().getReferences().get(resource)?.sourceKey;
  return key && row.get(key) ? fetchDetailByPrimaryKey(resource, row.get(key)) : undefined;
}

/**
 * After a save, "him" means the contact of the saved record, even if the conversation was about somebody else before.
 * Call this before answering.
 */
export async function followSavedContact({ query }: IBotResponse): Promise<void> {
  const contexts = BotContextManager.getInstance();
  const row =
    contexts.isAboutSaved && /\b(?:he|him|his|she|hers?)\b/i.test(query) ? contexts.getContextRow() : undefined;
  const key = row?.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey;
  const contact = key && row?._getResourceName() !== 'contacts' ? row?.get(key) : undefined;
  const known = contexts.getContextRow('contacts')?.getPrimaryKeyValue();
  if (row && contact && known !== undefined && String(known) !== String(contact))
    await orElse('Failed to find the contact of a saved record: ', undefined, () => rememberContact(row));
}

/**
 * After "who is Lucia" and "who's the main contact there", "her job" still means Lucia's, and not that of somebody else
 * at her company. Call this before answering.
 */
export function returnToContact({ query }: IBotResponse): void {
  const contexts = BotContextManager.getInstance();
  const current = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const contact = contexts.getContextRow('contacts');
  const isHers = /\b(?:his|hers?|him|he|she)(?:['’]?s)?\b/i.test(query);
  if (!isHers || !contact || current?._getResourceName() !== 'accounts' || !refersTo(contact, current)) return;
  const response = Object.assign(new BotQueryResult(), { resource: 'contacts' });
  response.setRows('contacts', onlyRow(contact));
  contexts.setContextByResponse(response, new BotQueryRequest());
}

/**
 * After a list of people from one company, "who else works there" is about this company. Call this before answering.
 */
export async function followSharedCompany({ query }: IBotResponse): Promise<void> {
  const contexts = BotContextManager.getInstance();
  const lists = BotMultiRowContextHandler.getInstance();
  const rows = lists.isSearchLatest ? (lists.lastSearch?.response.getRows()?.rows ?? []) : [];
  const [first, ...others] = rows;
  if (!/\bthere\b/i.test(query) || !first || others.length === 0 || first._getResourceName() !== 'contacts') return;
  const key = first.getDefinition().getTypeDefinition().getReferences().get('accounts')?.sourceKey;
  if (!key || !first.get(key) || others.some((row) => row.get(key) !== first.get(key)) || contexts.isCurrent) return;
  const company = await orElse('Failed to find the company of a list: ', undefined, () =>
    fetchReferred('accounts', first),
  );
  if (!company?.rows.length) return;
  const response = Object.assign(new BotQueryResult(), { resource: 'accounts' });
  response.setAllRows(new Map([['accounts', company]]));
  contexts.setContextByResponse(response, new BotQueryRequest());
}

/** After "who's the main contact", "call her" means this person. */
async function rememberContact(row: Row): Promise<void> {
  const contact = (await fetchReferred('contacts', row))?.rows[0];
  if (!contact) return;
  const response = Object.assign(new BotQueryResult(), { resource: 'contacts' });
  response.setRows('contacts', onlyRow(contact));
  BotContextManager.getInstance().setResourceContext('contacts', { request: new BotQueryRequest(), response });
}

/** Whether a past appointment or report was a contact with the customer. Others may not have taken place. */
const isContact = (row: Row): boolean =>
  row._getResourceName() !== 'appointments' || row.get('StatusCode') === 'COMPLETE';

/** Whether a past appointment or report was a meeting. Reports can also be about phone calls and emails. */
const isMeeting = (row: Row): boolean =>
  row._getResourceName() !== 'callReports' || !/^(?:CALL|EMAIL)$/.test(String(row.get('ActivityTypeCode')));

/** Returns the time of the last contact with a customer. For a person, that's the last contact with their company. */
async function readLastContact(row: Row, field: RequestedField): Promise<number> {
  const [owner, ownerField] = field.targetKey
    ? [row, field]
    : [
        (await fetchReferred('accounts', row))?.rows[0],
        await processRequestedField({ id: field.id }, 'accounts', await loadEntityMap()),
      ];
  return toInstant(owner && ownerField.targetKey && (await readField(owner, ownerField))) || 0;
}

interface MeetingLimits {
  /** Only meetings before this moment count. */
  readonly before?: number;
  /** Customers in a place, as in "when was I last in Cork". */
  readonly accounts?: readonly Row[];
}

/**
 * Answers "when did I last see Aoife" with the latest report or appointment, or "my last meeting" with the latest of
 * all if there is no `row`. Returns false if the record's own field answers the question: without a meeting, or after a
 * later call or email, unless the user has asked for a meeting. Appointments that nobody has completed are meetings,
 * but no contacts.
 */
export async function showLastMeeting(
  row: Row | undefined,
  result: BotQueryResult,
  { utterance }: Pick<BotQueryRequest, 'utterance'>,
  field: RequestedField = { id: 'LastMeeting' },
  { before, accounts = [] }: MeetingLimits = {},
): Promise<boolean> {
  const types = await MetadataProvider.getInstance();
  const isAboutContact = field.id === 'LastContact';
  // "When did I last see Aoife" asks for what has taken place, and "our last meeting" for an entry in the calendar.
  const hasCustomers = row !== undefined || accounts.length > 0;
  const isCertain = isAboutContact || (hasCustomers && !/\b(?:meeting|appointment)\b/i.test(utterance));
  const past: Row[] = [];
  // If there are none of either, the first type is mentioned.
  const searchedTypes = isAboutContact ? ['callReports', 'appointments'] : ['appointments', 'callReports'];
  const pages = searchedTypes.map(async (resource) => {
    const owners = row ? [row] : accounts;
    const [owner] = owners;
    const ownerKey = owner && types.findType(resource)?.getReferences().get(owner._getResourceName())?.sourceKey;
    if (owner && !ownerKey) return { resource, rows: new CollectionOfRows() };
    const params = [
      ...(ownerKey
        ? [new BotQueryParam(ownerKey, 'in', owners.map((each) => each.getPrimaryKeyValue()).join(','))]
        : []),
      before === undefined
        ? new BotQueryParam(START_DATE, 'lte', '[$sysdatetime]')
        : new BotQueryParam(START_DATE, 'lt', new Date(before).toISOString()),
    ];
    const page = {
      resource,
      params: [...params, ...(await getImpliedParams(resource, params))],
      isElastic: true,
      sort: [{ attribute: START_DATE, direction: 'descending' }],
      limit: 10,
    };
    const found = await executeQuery(page, result);
    past.push(...found.rows);
    const isCounted = (each: Row) => (isAboutContact || isMeeting(each)) && (!isCertain || isContact(each));
    const rows = Object.assign(found.clone(), { rows: found.rows.filter(isCounted) });
    // "Who did I last meet" and "my last visit" aren't about the team call.
    const [meeting] = /^who\b|\bvisit\b/i.test(utterance) ? rows.rows.filter(hasCustomer) : rows.rows;
    return { resource, rows: meeting ? onlyRow(meeting) : rows };
  });
  const startOf = (rows: CollectionOfRows | undefined) => toInstant(rows?.rows[0]?.get(START_DATE)) || 0;
  const [latest] = (await Promise.all(pages)).sort((one, other) => startOf(other.rows) - startOf(one.rows));
  const lastContact =
    row && isAboutContact
      ? await readLastContact(row, field)
      : toInstant(row && field.targetKey && valueIn(row, field)) || 0;
  if (isCertain) {
    const unlogged = past
      .filter((each) => !isContact(each) && hasCustomer(each))
      .map((each) => toInstant(each.get(START_DATE)));
    const lastVisit = Math.max(...unlogged);
    if (lastVisit > Math.max(lastContact, startOf(latest?.rows)))
      result.unloggedVisit = new Date(lastVisit).toISOString();
  }
  const isOutdated = latest && startOf(latest.rows) < lastContact;
  if (!latest || (isOutdated && (isAboutContact || latest.rows.rows.length === 0))) return false;
  // "When do I see her next" still refers to the contact.
  if (row) {
    const owner = Object.assign(new BotQueryResult(), { resource: row._getResourceName() });
    owner.setRows(row._getResourceName(), onlyRow(row));
    BotContextManager.getInstance().setContextByResponse(owner, new BotQueryRequest());
  }
  const { resource, rows } = latest;
  result.setAllRows(new Map([[resource, rows]]));
  const [parentRecordName, parentResource] = [row?.getPrimaryDisplayAttributeName(), row?._getResourceName()];
  if (rows.rows.length === 0) {
    // There can still be an appointment to come.
    const response = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
    response.dynamicParams = [
      new BotQueryParam(START_DATE, before === undefined ? 'lte' : 'lt', new Date(before ?? Date.now()).toISOString()),
    ];
    result.responseType = response;
  }
  Object.assign(result, { resource, parentRecordName, parentResource, paginationKey: undefined });
  return true;
}

const previousVisitPattern =
  /^(?:(?:and|ok|so|what about|what was|when was)[\s,]+)*(?:the )?(?:(?:one|visit|meeting|time) )?before(?: (?:that|it|this))?(?: one)?[\s.?!]*$/i;

/**
 * Returns the past visit to whose customer "and before that" refers. Undefined if the conversation is about something
 * else.
 */
export function findVisitBefore(query: string): Row | undefined {
  const contexts = BotContextManager.getInstance();
  const row = previousVisitPattern.test(query.trim()) && contexts.isFresh ? contexts.getContextRow() : undefined;
  const visit =
    row && contexts.getContextRows().find((each) => each.get(START_DATE) && (each === row || refersTo(each, row)));
  return visit && toInstant(visit.get(START_DATE)) < Date.now() && hasCustomer(visit) ? visit : undefined;
}

/** Answers "and before that" after "when was I last there" with the visit to the same customer before it. */
export async function showVisitBefore(visit: Row): Promise<BotQueryResult | undefined> {
  const customer =
    (await fetchReferred('accounts', visit))?.rows[0] ?? (await fetchReferred('contacts', visit))?.rows[0];
  const result = new BotQueryResult();
  const before = toInstant(visit.get(START_DATE));
  return customer && (await showLastMeeting(customer, result, { utterance: '' }, undefined, { before }))
    ? result
    : undefined;
}

/** Answers "when did I last talk to Helen" with the last contact with her company, if no meeting with her is known. */
async function answerWithCompany(
  contact: Row,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const resource = 'accounts';
  const field = await processRequestedField({ id: 'LastContact' }, resource, await loadEntityMap());
  const found = field.targetKey ? await fetchReferred(resource, contact) : undefined;
  const value = found?.rows[0] && valueIn(found.rows[0], field);
  if (!found || !value) return undefined;
  result.setAllRows(new Map([[resource, found]]));
  result.userAction = await handleRequestedFields(field, resource, request, value);
  return Object.assign(result, { resource, responseType: undefined, parentRecordName: undefined });
}

/**
 * Answers a question about a field that a record doesn't have, but its contact or account does. Undefined if they don't
 * have it, either.
 */
async function answerWithOwner(
  row: Row,
  resource: string,
  requestedField: RequestedField,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const field = await processRequestedField({ id: requestedField.id }, resource, await loadEntityMap());
  const found = field.targetKey ? await fetchReferred(resource, row) : undefined;
  const contact = found?.rows[0];
  if (!found || !contact) return undefined;
  result.setAllRows(new Map([[resource, found]]));
  result.userAction = await handleRequestedFields(field, resource, request, valueIn(contact, field));
  // The answer also shows the contact, because the user hasn't named them.
  return Object.assign(result, { resource, parentRecordName: row.getPrimaryDisplayAttributeName() });
}

const valueIn = (row: Row, { targetKey, id, type }: RequestedField): unknown =>
  row.get(type === 'key' ? id : (targetKey ?? id));

/**
 * Reads a field from the server, because a colleague can have changed it, and because records in lists don't have all
 * fields. If that fails, returns the known value.
 */
async function readField(row: Row, field: RequestedField): Promise<unknown> {
  const value = valueIn(row, field);
  const isKnown = value !== undefined && value !== null && value !== '';
  const fetchRecord = async () => (await fetchDetailRow(row.currentValues, row._getResourceName())).rows[0];
  const record = isKnown ? await orElse('Failed to read a field again: ', undefined, fetchRecord) : await fetchRecord();
  return record ? valueIn(record, field) : value;
}

function showEmptyList(result: BotQueryResult, resource: string): BotQueryResult {
  result.clearRows();
  result.setRows(resource, new CollectionOfRows());
  result.resource = resource;
  return result;
}

async function answerWithRecord(
  request: BotQueryRequest,
  params: readonly BotQueryParam[],
  resource: string,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const found =
    params.length > 0 ? await executeQuery({ resource, params, isElastic: request.isElastic }, result) : undefined;
  if (!found?.rows.length) throw unknownRequest(resource, 'Unable to satisfy Related Fields request');
  info('Requested fields query successfully made');
  logBotUsage(request.resource, UsageAction.BOT_REQUESTED_FIELD);
  const response = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
  response.dynamicParams = params;
  result.responseType = response;
  result.setAllRows(new Map([[resource, found]]));
  result.resource = resource;
  return result;
}
