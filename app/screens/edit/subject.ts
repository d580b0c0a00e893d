import { actions, model, state, util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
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
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { awaitShownRecord, copyForForm } from '../../records/shownRecord.ts';
import type { AddedItem, ChildObject } from '../../shell/navigationParameters.ts';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { showSeriesChanges } from '../../templates/occurrences.ts';
import { isEmpty, itemsOf } from '../../templates/record.ts';
import {
  findFormNotice,
  findPreparedRow,
  findRequestedChanges,
  findRequestedItems,
  hasSpokenValues,
} from '../../templates/suggestions/assistantHandover.ts';
import { Constants } from '../../vocabulary/index.ts';
import { inheritAccount } from '../interactionEdit/startValues.ts';
import { copyCall, isReportOf } from './callReport.ts';
import { fillInPerson, pickPerson } from './importedPerson.ts';
import { fillInCard, readCard } from './scannedCard.ts';
import { copySourceValues } from './sourceValues.ts';
import { applySuggestion } from './suggestionData.ts';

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

/** Creates a record, and fills in what the app already knows. Undefined if the user has picked or scanned nothing. */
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
    await copyCall(visit, row, source);
    // Users can say more about the call when they ask the assistant for the form.
    Object.assign(row.currentValues, findRequestedChanges());
  }
  // Records in a many-to-many relation don't refer to each other.
  if (relatedObject && source && !isJoined) await copySourceValues(row, objectName, relatedObject, source);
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
 * Adds an item to its collection, or changes or removes the existing one with its key. Returns its index, or -1 if that
 * item has been deleted.
 */
function applyItem(objectName: string, row: model.Row, { collection, values, isRemoved }: AddedItem): number {
  const keyName = model.Row.getChildPrimaryKeyName(collection, row.getDefinition().typeDefinition);
  const key = keyName && values[keyName];
  const index = isEmpty(key)
    ? row.addNewChildRow(collection)
    : itemsOf(row.currentValues, collection).findIndex((item) => util.isSameKey(item[keyName ?? ''], key));
  const item = row.getChildRow(collection, index);
  if (!item) return -1;
  if (isRemoved) {
    row.removeChildRow(collection, index);
    return -1;
  }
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
