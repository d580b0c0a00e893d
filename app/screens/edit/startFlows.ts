import { actions, model, state, util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { findChildItems, isManyToMany } from '../../navigation/recordFacts.ts';
import { getRouteDefForDetailRow, getRouteDefForSelectorNavigation } from '../../navigation/routeDefHelper.ts';
import { getRowStack } from '../../navigation/rowStack.ts';
import { moveToDay } from '../../records/form/activityTimes.ts';
import { fetchFormLists } from '../../records/form/formLists.ts';
import { applyMark } from '../../records/form/markedItems.ts';
import type { EnteredInput } from '../../records/form/recordForm.ts';
import { findOwner } from '../../records/form/scriptOwners.ts';
import { readNewerRecord, readRecordSoon } from '../../records/readRecord.ts';
import { toPairs } from '../../records/relation.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { awaitShownRecord, copyForForm } from '../../records/shownRecord.ts';
import type { AddedItem, ChildObject, RelatedObject } from '../../shell/navigationParameters.ts';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { showSeriesChanges } from '../../templates/occurrences.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import {
  findFormNotice,
  findPreparedRow,
  findRequestedChanges,
  findRequestedItems,
  hasSpokenValues,
} from '../../templates/suggestions/assistantHandover.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { inheritAccount } from '../interactionEdit/startValues.ts';
import { fillInPerson, pickPerson } from './importedPerson.ts';
import { fillInCard, readCard } from './scannedCard.ts';
import { applySuggestion } from './suggestionData.ts';

const copiedCallFields = [
  'Subject',
  'ActivityTypeCode',
  'ActivityStartDate',
  'ActivityEndDate',
  'Location',
  'AccountId',
  'AccountName',
  'PrimaryContactId',
  'PrimaryContactName',
  'OpportunityId',
  'OpportunityName',
  'LeadId',
  'LeadName',
];

const times: readonly string[] = ['ActivityStartDate', 'ActivityEndDate'];

/**
 * Returns the initial values of a call report, such as the time of the call and its main contact. If the visit was over
 * before its planned start, the report keeps its usual time, because it can't be in the future.
 */
function findReportValues(appointment: Values): Values {
  const isEarly = Date.parse(String(appointment.ActivityStartDate)) > Date.now();
  const names = copiedCallFields.filter((name) => !isEmpty(appointment[name]) && !(isEarly && times.includes(name)));
  return Object.fromEntries(names.map((name) => [name, appointment[name]]));
}

/** Fields of a participant that forms show. The first is the key of the contact or colleague. */
const participantFields = {
  ActivityContact: ['ContactId', 'ContactName', 'ContactEmail'],
  ActivityAssignee: ['AssigneeId', 'AssigneeName', 'PrimaryEmail'],
} as const;

const objectives = 'ActivityObjectives';

/**
 * Adds the completed objectives and the participants of an appointment to its report, except for colleagues who have
 * declined, and for the main contact and the user, whom the server adds to each new activity.
 */
async function copyItems(visit: ScreenVisit, report: model.Row, appointment: model.Row): Promise<void> {
  const resource = appointment._getResourceName();
  const request = getRouteDefForDetailRow(resource, appointment.currentValues, 'detail');
  // Lists don't include these items.
  const isComplete = appointment.getDefinition().getViewType() !== 'list';
  const source = isComplete ? appointment : await readRecordSoon(visit, request, 'complete', `${visit.stateId}-source`);
  const added = [appointment.get('PrimaryContactId'), getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID)];
  for (const [child, fields] of Object.entries(participantFields)) {
    for (const item of itemsOf(source?.currentValues, child)) {
      if (item.ResponseCode === 'REJECT' || added.some((key) => util.isSameKey(key, item[fields[0]]))) continue;
      const values = Object.fromEntries(fields.map((name) => [name, item[name]]));
      report.insertChildRow(child, { ...report.createNewChildRow(child), ...values });
    }
  }
  for (const { CompletedFlag, ObjectiveCode, ObjectiveFreefmtText } of itemsOf(source?.currentValues, objectives)) {
    const values = { CompletedFlag, ObjectiveCode, ObjectiveFreefmtText };
    if (CompletedFlag) report.insertChildRow(objectives, { ...report.createNewChildRow(objectives), ...values });
  }
}

/** The record or item that a form edits. */
export interface Subject {
  readonly row: model.Row;
  /** Index of the item in its child collection, or -1 for the record itself. */
  readonly childIndex: number;
  /**
   * The record without the data from a business card, the address book or the assistant. That data counts as unsaved,
   * since it takes more than a tap to get it again.
   */
  readonly blank?: model.Row;
  /** Input from another form that the record already contains. Its scripts haven't run yet. */
  readonly entered?: EnteredInput;
  /** Fetches a newer version of the record from the server. Set if the form can be shown before the server answers. */
  readonly readNewer?: () => Promise<model.Row | undefined>;
}

/** Types of records that users can write a call report about. */
const callTypes: readonly string[] = ['callsToLog', 'appointments'];

/** Returns whether a form documents a call, either as a call report or as an interaction that wraps up the call. */
export const isReportOf = (
  source: model.Row,
  { objectName, type, childObject, contextParams }: EditParameters,
): boolean =>
  type === 'create' &&
  !childObject &&
  (objectName === 'callReports' || contextParams?.source === 'appointments') &&
  callTypes.includes(source._getResourceName());

/**
 * Copies values to a new record from the record on whose page it's created. Marks those that aren't the source's own
 * key, such as the account of a contact, so that the form's scripts can replace them when the user corrects the
 * contact.
 */
function copyRelatedValues(row: model.Row, { props }: RelatedObject, source: model.Row): void {
  const { fieldMapping = [], associateAsChild } = props ?? {};
  const { primaryKey } = source.getDefinition().typeDefinition;
  const values = Object.fromEntries(
    fieldMapping.flatMap(({ sourceKey, targetKey }) => {
      const value = source.get(sourceKey);
      if (!sourceKey || !targetKey || isEmpty(value)) return [];
      const isProposed = sourceKey !== primaryKey && !associateAsChild;
      return [[targetKey, value], ...(isProposed ? [[`Proposed${targetKey}`, value]] : [])];
    }),
  );
  const collection = typeof associateAsChild === 'string' && associateAsChild;
  const target = collection ? row.getChildRow(collection, row.addNewChildRow(collection)) : row.currentValues;
  Object.assign(target ?? {}, values);
}

/**
 * Copies the names of related records. The relation contains only the source record's key, but the form shows its name.
 * Removes copied names without a key: the source record contains them as free text, and they wouldn't be saved.
 */
async function copyRelatedNames(
  row: model.Row,
  objectName: string,
  { props }: RelatedObject,
  source: model.Row,
): Promise<void> {
  const copied = new Set(props?.fieldMapping?.map(({ targetKey }) => targetKey));
  const layout = await getLayout(objectName, ViewTypes.EDIT, row);
  if (!Array.isArray(layout)) return;
  const fields = layout.flatMap((section) => (section.kind === 'collection' ? section.items : []));
  for (const field of fields) {
    const [keyFields, ...nameFields] = toPairs(field.props?.fieldMapping);
    if (!keyFields) continue;
    const key = row.get(keyFields.sourceKey);
    if (isEmpty(key)) {
      for (const { sourceKey } of nameFields) if (copied.has(sourceKey)) delete row.currentValues[sourceKey];
    }
    if (field.props?.targetEntity !== source._getResourceName()) continue;
    if (!util.isSameKey(key, source.get(keyFields.targetKey))) continue;
    for (const { sourceKey, targetKey } of nameFields) {
      if (isEmpty(row.get(sourceKey))) row.currentValues[sourceKey] = source.get(targetKey);
    }
  }
}

async function create(visit: ScreenVisit, parameters: EditParameters): Promise<Subject | undefined> {
  const { objectName, contextParams: context, relatedObject } = parameters;
  const person = context?.importContact ? await pickPerson(visit) : undefined;
  if (context?.importContact && !person) return undefined;
  const card = context?.businessCard ? await readCard(visit, objectName, context) : undefined;
  if (context?.businessCard && !card) return undefined;
  const request = { objectName, navigationRowStack: getRowStack(), context };
  const row = await state.store.dispatch(actions.fetchNewRow(`${visit.stateId}-create`, request));
  // A country isn't an address. The form still proposes it, and stores it as soon as the user enters another part.
  if (objectName === 'leads') delete row.currentValues.PrimaryContactCountry;
  if (context?.day) Object.assign(row.currentValues, moveToDay(objectName, context.day, row.currentValues));
  const blank = (card ?? Object.keys(person ?? {}).length > 0) ? row.copy() : undefined;
  if (person) await fillInPerson(row, objectName, person);
  if (card) await fillInCard(row, objectName, card);
  const source = getCurrentRow();
  const isJoined = relatedObject !== undefined && isManyToMany(relatedObject);
  const partner = context?.pickerStateId ? getRowStack()?.at(-2) : isJoined ? source : undefined;
  const account = inheritAccount(objectName, partner?._getResourceName(), partner?.currentValues ?? {});
  // A business card may contain another account.
  if (Object.keys(account).every((name) => isEmpty(row.get(name)))) Object.assign(row.currentValues, account);
  applySuggestion(row, parameters);
  if (objectName === 'callReports' && source && isReportOf(source, parameters)) {
    Object.assign(row.currentValues, findReportValues(source.currentValues));
    await copyItems(visit, row, source);
    // Users can say more about the call when they ask the assistant for the form.
    Object.assign(row.currentValues, findRequestedChanges());
  }
  // Records in a many-to-many relation don't refer to each other.
  if (relatedObject && source && !isJoined) {
    copyRelatedValues(row, relatedObject, source);
    await copyRelatedNames(row, objectName, relatedObject, source);
  }
  return { row, childIndex: -1, ...(blank && { blank }) };
}

/**
 * If the device knows a series only from a list, reads it from the server. Undefined if that fails: a form without the
 * rule would look as if the series didn't repeat, and the user would replace the rule.
 */
async function completeSeries(
  visit: ScreenVisit,
  request: actions.RouteDef,
  row: model.Row | undefined,
): Promise<model.Row | undefined> {
  const hasRule = row?.getDefinition().typeDefinition.attributes.has('RecurTypeCode');
  const isIncomplete = hasRule && row?.get('RecurRecType') === 'S' && row.get('RecurTypeCode') === undefined;
  return isIncomplete ? readNewerRecord(visit, request) : row;
}

type LoadedRecord = Pick<Subject, 'readNewer' | 'blank'> & { readonly row: model.Row | undefined };

async function loadRecord(visit: ScreenVisit, parameters: EditParameters): Promise<LoadedRecord> {
  const { objectName, navigationType, queryParams = {} } = parameters;
  if (navigationType) {
    const request = getRouteDefForSelectorNavigation(objectName, queryParams);
    return { row: await completeSeries(visit, request, await readRecordSoon(visit, request, 'complete')) };
  }
  const prepared = findPreparedRow();
  if (prepared) {
    fetchFormLists(objectName, prepared);
    const blank = hasSpokenValues() ? prepared.copy() : undefined;
    blank?.revert(Object.keys(blank.getChanges()));
    return { row: prepared, ...(blank && { blank }) };
  }
  const current = getCurrentRow();
  if (!current) throw new Error('No record was opened');
  const request = getRouteDefForDetailRow(objectName, current.currentValues, 'detail');
  const shownRecord = await awaitShownRecord(visit, objectName, current);
  const readNewer = () => readNewerRecord(visit, request);
  if (shownRecord) return { row: shownRecord, readNewer };
  // The script results in the store may belong to another record. The scripts run again for this one.
  state.store.dispatch(actions.resetScriptState());
  const storedRow = await completeSeries(visit, request, await readRecordSoon(visit, request, 'newer'));
  const [row = storedRow] = storedRow ? showSeriesChanges([storedRow]) : [];
  // The device may have only the fields that the record's card shows.
  return { row, ...(!state.store.getState().detail[visit.stateId]?.isFromServer && { readNewer }) };
}

/** Returns a copy, because the previous screen also shows the record, and must not change until the item is saved. */
async function findItem(
  visit: ScreenVisit,
  { objectName, contextParams: context }: EditParameters,
  child: ChildObject,
): Promise<Subject | undefined> {
  const current = getCurrentRow();
  if (!current) throw new Error('No record was opened');
  const hasAllFields = current.getDefinition().getViewType() !== 'list';
  const record = hasAllFields
    ? current
    : await readRecordSoon(visit, getRouteDefForDetailRow(objectName, current.currentValues, 'detail'), 'complete');
  if (!record) return undefined;
  const isNewByAssistant = child.botActionType === Constants.NAVIGATION_ACTION_BOT_CREATE;
  const row = child.isParentEdit ? record.copy() : copyForForm(record, isNewByAssistant);
  if (child.type !== 'create') {
    const request = getRouteDefForDetailRow(objectName, current.currentValues, 'detail');
    // An item that was opened from its record's form returns to that form, which updates the record itself.
    const readNewer = child.isParentEdit ? undefined : () => readNewerRecord(visit, request);
    return { row, childIndex: findChildItems(row, child).index, ...(readNewer && { readNewer }) };
  }
  const key = `${visit.stateId}-create-${child.name}`;
  const request = { objectName: findOwner(objectName, child.name), row, context };
  await state.store.dispatch(actions.addNewChildRow(key, request, child.name));
  return { row, childIndex: state.store.getState().row[key]?.childIndex ?? -1 };
}

/**
 * Adds an item to its collection, or changes the existing one with its key. Returns its index, or -1 if that item has
 * been deleted.
 */
function applyItem(objectName: string, row: model.Row, { collection, values }: AddedItem): number {
  const keyName = model.Row.getChildPrimaryKeyName(collection, row.getDefinition().typeDefinition);
  const key = keyName && values[keyName];
  const index = isEmpty(key)
    ? row.addNewChildRow(collection)
    : itemsOf(row.currentValues, collection).findIndex((item) => util.isSameKey(item[keyName ?? ''], key));
  const item = row.getChildRow(collection, index);
  if (!item) return -1;
  Object.assign(item, values);
  applyMark(objectName, row, collection, index);
  return index;
}

/** Finds or creates the record or item to edit. Undefined if it can't be found. */
export async function findSubject(visit: ScreenVisit, parameters: EditParameters): Promise<Subject | undefined> {
  const { childObject, objectName, type } = parameters;
  if (childObject) {
    const item = await findItem(visit, parameters, childObject);
    return item && item.childIndex >= 0 ? item : undefined;
  }
  const notice = findFormNotice();
  if (notice) showMessage({ message: notice, type: 'MESSAGE_TYPE_INFO' });
  if (type === 'create') return create(visit, parameters);
  const { row, ...others } = await loadRecord(visit, parameters);
  if (!row) return undefined;
  applySuggestion(row, parameters);
  const { enteredValues, enteredItems = findRequestedItems() } = parameters.props ?? {};
  const changes = Object.entries({ ...findRequestedChanges(), ...enteredValues });
  const blank = changes.length + enteredItems.length > 0 ? row.copy() : undefined;
  for (const [name, value] of changes) row.put(name, value);
  const indexes = enteredItems.map((item) => applyItem(objectName, row, item));
  // The assistant has already run the scripts for its changes.
  const entered = enteredValues && {
    names: Object.keys(enteredValues),
    items: enteredItems.flatMap((item, at) => {
      const index = indexes[at] ?? -1;
      return index < 0 ? [] : { childName: item.collection, index, editedFields: Object.keys(item.values) };
    }),
  };
  return { ...others, row, childIndex: -1, ...(blank && { blank }), ...(entered && { entered }) };
}
