/*
 * Answers questions about fields of one record that has been found. Each requested field is
 * resolved to an attribute and read from the row, with a detail request or another filled
 * attribute as a fallback. Plain fields become user actions on results, the first on the result
 * passed in and further ones on new results linked through "others". Fields of type "key" refer to
 * another resource instead: their values are collected as conditions, and one query for the
 * related records runs after the loop if no plain field was answered.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { type BotContext, Mentions, rowsOf } from '../context/mentions.ts';
import { BotQueryParam, type BotQueryRequest, type RequestedField } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { EditUserAction, RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { findMainDate } from '../conversation/create/newDates.ts';
import { matchesOf } from '../language/entities.ts';
import { type BotEntityMap, findEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { BotLovProvider } from '../language/lovs.ts';
import { isAnyNumber } from '../language/pronouns.ts';
import { processRequestedField } from '../transform/attributes.ts';
import { mainDateWords } from './chooseRecord.ts';
import { fetchGuests, findColleagues } from './guests.ts';
import { executeQuery, fetchDetailRow, unknownRequest } from './queries.ts';
import { logBotUsage } from './usage.ts';

const { REQUESTED_FIELD } = BotUserActionType;

const info = (text: string) => VKCoreLogger.getLogger().info(text);

/**
 * Creates the answer to questions such as "what is her phone number?". Without a field, the screen says that there is
 * none with this name.
 */
export async function handleRequestedFields(
  field: RequestedField | undefined,
  resource: string,
  request: Pick<BotQueryRequest, 'resourceOriginalString'>,
  value: unknown,
): Promise<RequestedFieldUserAction> {
  const action = new RequestedFieldUserAction(REQUESTED_FIELD);
  action.resourceSingular = request.resourceOriginalString;
  action.resource = resource;
  const name = field?.targetKey;
  const attribute = name ? (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(name) : undefined;
  // The action goes back with the resource but no field, which is how the screen recognizes an
  // unknown name.
  if (!name || !attribute) return action;
  action.field = name;
  action.fieldValue = value;
  action.fieldLabel = attribute.label;
  action.fieldType = attribute.type;
  action.isLov = attribute.lov !== undefined;
  if (!attribute.lov) return action;
  const list = await BotLovProvider.getInstance().getLov(resource, name);
  const displayAttribute = attribute.lov.displayAttributes[0] ?? 'Meaning';
  // The list of values can store the code under another name than the record does. The attribute
  // map tells which source attribute fills this field; "LookupCode" is used if it has no entry.
  const codeAttribute = attribute.lov.attributeMap.find(({ target }) => target === name)?.source ?? 'LookupCode';
  // Compared strictly, so a code 3 doesn't match "3". Without a match the meaning stays unset and
  // only the raw value is returned.
  const found = list.find((entry) => isObject(entry) && Reflect.get(entry, codeAttribute) === value);
  const meaning: unknown = found && Reflect.get(found, displayAttribute);
  if (typeof meaning === 'string') action.lovMeaning = meaning;
  return action;
}

/** Answers a question about fields of the record that was found. */
export async function processRequestedFields(
  request: BotQueryRequest,
  found: CollectionOfRows | undefined,
  result: BotQueryResult,
  _answer?: IBotResponse,
): Promise<BotQueryResult> {
  // A question about a field that wasn't recognized gets an action without a field. For all other
  // requests the result stays as it is.
  if (request.requestedFields.length === 0) {
    if (request.isFieldQuery) {
      result.userAction = await handleRequestedFields(undefined, request.resource ?? '', request, undefined);
    }
    return result;
  }
  const shownRow = found?.rows[0];
  if (!shownRow) throw unknownRequest(request.resource, 'Need to have one row to make this request');
  const ownType = shownRow._getResourceName();
  const map = await loadEntityMap();
  const params: BotQueryParam[] = [];
  let resource = ownType;
  const answers: BotQueryResult[] = [];
  for (const requestedField of request.requestedFields) {
    const knownField = requestedField.targetKey
      ? requestedField
      : await processRequestedField(requestedField, ownType, map);
    // Tasks and deals have no start.
    const mainDate =
      mainDateWords.includes(requestedField.id) && !knownField.targetKey ? await findMainDate(shownRow) : undefined;
    const usualField = mainDate ? { ...knownField, type: 'field', targetKey: mainDate } : knownField;
    // Lists contain only a part of each record.
    const isMissing = !shownRow.isNewRow() && valueIn(shownRow, usualField) === undefined;
    // Only undefined counts as missing: a null in the list is a known empty value and causes no
    // request. A new row isn't looked up, and the shown row is kept if the detail request finds
    // nothing.
    const row = (isMissing && (await fetchDetailRow(shownRow.currentValues, ownType)).rows[0]) || shownRow;
    const field = { ...usualField, ...findOther(row, usualField, map, request) };
    const isContact = requestedField.id === 'Contact';
    const guests = isContact ? await fetchGuests(row) : undefined;
    const names = guests?.rows.map((guest) => guest.getPrimaryDisplayAttributeName());
    // Names of guests take precedence. An empty list of guests gives an empty text, not the row's
    // own value, because ?? only skips undefined and null.
    const value = names?.join(', ') ?? valueIn(row, field);
    if (field.type !== 'key') {
      // "Who's in the sales meeting?"
      const colleagues = isContact ? await findColleagues(row) : undefined;
      // Without colleagues, an empty value is still answered, so that the user learns that the
      // field is empty. With colleagues, an empty value is dropped, and a filled one gives two
      // answers.
      const values = [
        ...(value || !colleagues ? [{ field, value }] : []),
        ...(colleagues ? [{ field: { ...field, targetKey: colleagues.targetKey }, value: colleagues.names }] : []),
      ];
      for (const each of values) {
        // The first answer must use the result passed in, as the caller's object; later ones need
        // their own, since a result holds one user action.
        const answer = answers.length > 0 ? new BotQueryResult() : result;
        answer.userAction = await handleRequestedFields(each.field, ownType, request, each.value);
        answers.push(Object.assign(answer, { resource: ownType }));
      }
      continue;
    }
    info('Requested fields is a key, so preparing to make a related rest query...');
    resource = field.targetResource ?? resource;
    // An empty key refers to no record, so the answer is an empty list of the related type, and
    // the remaining fields aren't processed.
    if (value === undefined || value === null || value === '') return showEmptyList(result, resource);
    if (field.targetKey) params.push(new BotQueryParam(field.targetKey, 'equals', value, -1));
  }
  // "What's her phone and email"
  const [first, ...others] = answers;
  // Conditions from keys are only queried if there is no direct answer. All of them go into one
  // query, on the resource of the last key.
  return first ? Object.assign(first, { others }) : answerWithRecord(request, params, resource, result);
}

/**
 * For a key, the id names the attribute in this row, while the target key belongs to the related
 * resource. With id "A" and target key "B", the row's "A" is read here and later searched as "B".
 */
const valueIn = (row: Row, { targetKey, id, type }: RequestedField): unknown =>
  row.get(type === 'key' ? id : (targetKey ?? id));

/** Returns the names of the fields of a record that the user has just changed. */
function findChanged(row: Row): readonly string[] {
  // Only the first row of a context is compared, so a change counts if this record led that
  // context.
  const isOfRow = (context: BotContext) => rowsOf(context)[0]?.getUniqueKey() === row.getUniqueKey();
  const actions = Mentions.getInstance().contexts.filter(isOfRow);
  const last = actions.map(({ response }) => response.userAction).findLast((each) => each instanceof EditUserAction);
  return Object.keys(last?.changes ?? {});
}

/**
 * Finds another field with the answer if the usual one is empty. "Her number" can be any number that she has, and rather the
 * one that the user has just changed.
 */
function findOther(
  row: Row,
  field: RequestedField,
  map: BotEntityMap,
  { values }: BotQueryRequest,
): Partial<RequestedField> {
  // Zero, empty text and null all count as not filled.
  const isFilled = (name: string) => Boolean(row.get(name));
  if (field.type === 'key' || !field.targetKey) return {};
  const mapping = findEntityMapping(BotEntity.VK_STANDARD_FIELDS, row._getResourceName(), map)?.values?.[field.id];
  const others = mapping?.otherKeys?.filter(isFilled) ?? [];
  const isAny = matchesOf(values, BotEntity.VK_STANDARD_FIELDS).some((match) =>
    isAnyNumber(match.originalString.trim()),
  );
  const changed = isAny ? findChanged(row) : [];
  // A filled alternative that was just changed wins even over a filled usual field. Otherwise the
  // usual field stays if it's filled, and the first filled alternative replaces it if not. With
  // alternatives X and Y filled, a change to Y selects Y; without changes, an empty usual field
  // gives X.
  const targetKey =
    others.find((name) => changed.includes(name)) ?? (isFilled(field.targetKey) ? undefined : others[0]);
  return targetKey ? { targetKey } : {};
}

/**
 * Rows from the earlier search are cleared first, so that the empty list doesn't appear beside
 * them.
 */
function showEmptyList(result: BotQueryResult, resource: string): BotQueryResult {
  result.clearRows();
  result.setRows(resource, new CollectionOfRows());
  result.resource = resource;
  return result;
}

/**
 * Finds the related records through the collected keys and makes them the only rows of the result.
 * Unlike an empty key, a search that finds nothing is an error here.
 */
async function answerWithRecord(
  request: BotQueryRequest,
  params: readonly BotQueryParam[],
  resource: string,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  // Without conditions no query is sent, as it would match unrelated records; the check below then
  // throws.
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
