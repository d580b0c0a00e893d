/*
 * Lists the records of one type that belong to a parent record, with search, ordering, creation
 * and card actions. A request derived from the relation is combined with the current search text
 * and order each time a source is built. A new search or order therefore changes that shared state
 * first and then calls restart, which opens a fresh source and notifies the screen. Card events
 * look up their row in the record list before they act on it.
 */
import { observable } from 'kxs/kxobservable';
import { type actions, model, util } from 'vkcore';
import { isDeletion } from '../../layout/contextualAction.ts';
import { getDefaultSortAttributeForRelated } from '../../layout/viewConstructor.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import {
  type ChosenAction,
  getPrimaryFieldMapping,
  handleAction,
  toggleFavorite,
  toggleTask,
} from '../../recordActions/handleAction.ts';
import { followLeadConversion } from '../../recordActions/leadConversion.ts';
import { reportMissingRecord } from '../../recordActions/missingRecord.ts';
import { currentFirst } from '../../records/list/listSort.ts';
import { RecordList } from '../../records/list/recordList.ts';
import { joinSources, relatedSource } from '../../records/list/rowSource.ts';
import { canBeCurrent, findLatestFirst, toCurrentSearch } from '../../records/relatedOrder.ts';
import { toPlainKey } from '../../records/relation.ts';
import { onCardCreate } from '../../records/relationUtils.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import type { RelatedObject } from '../../shell/navigationParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { ItemKey } from '../../templates/findItems.ts';
import { listAppointments } from '../../templates/occurrences.ts';
import { CHILD_LIST_ITEM_ACTION, NAVIGATION_ACTION_SUMMARY } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { ListOrder } from './listOrder.ts';
import { findRecordType } from './recordType.ts';
import type { ListedCardActions, ShownList } from './shownList.ts';

const { CARD_CONTEXT_ITEM_ACTION, LIST_TOGGLE_FAVORITE } = model.UserActionType;

/** Identifies records of another type that belong to the record that the user came from. */
export interface RelatedParameters {
  readonly objectName: string;
  readonly relatedObject: RelatedObject;
  readonly parentRow: model.Row;
}

/**
 * Builds the request for the related records from the parent's current values and the primary
 * field mapping of the relation. It knows nothing of search or order, which findSource adds.
 */
function findRequest({ objectName, relatedObject, parentRow }: RelatedParameters): actions.RouteDef {
  const { name, props } = relatedObject;
  const mapping = getPrimaryFieldMapping(props?.fieldMapping);
  const request = getRouteDefForRelatedEntity(name, objectName, mapping, parentRow.currentValues);
  // The search service doesn't know which records the company's custom types belong to.
  const isCustomType = (objectName === 'accounts' || objectName === 'contacts') && name.endsWith('_c');
  return isCustomType ? { ...request, useElastic: false } : request;
}

export async function openRelatedList(
  visit: ScreenVisit,
  parameters: RelatedParameters,
  onRestart: () => void,
): Promise<ShownList> {
  const { stateId } = visit;
  const { objectName, relatedObject } = parameters;
  const { name } = relatedObject;
  // These lookups don't depend on each other, so they run together. If one fails, the list isn't
  // opened, and no record list has been created that would need to be ended.
  const [type, defaultSort, latestFirst] = await Promise.all([
    findRecordType(name),
    getDefaultSortAttributeForRelated(name),
    findLatestFirst(name),
  ]);
  let searchText = '';

  const records = new RecordList({
    stateId,
    objectName: name,
    lovObjectName: type.lovObjectName,
    template: type.template,
    // Deleting isn't offered here. A record may belong to several others, and only its own page shows what would be
    // deleted with it.
    actions: type.actions.filter(({ name }) => !isDeletion(name)),
    arrange: listAppointments,
    // The order is declared further down, which works because this callback runs when an answer
    // arrives. No source may be opened before that declaration has run.
    onAnswer: (page) => order.acceptAnswer(page),
  });
  visit.onEnd(() => records.end());
  const order = new ListOrder({ objectName, choices: type.choices, scope: `${objectName}-related-${name}` }, restart);
  const canListCurrent = canBeCurrent(name);
  // Shows this choice until the first answer arrives. acceptAnswer then selects the order of the
  // answer, or else the requested one, or else the server default set below.
  if (canListCurrent) type.choices.select(currentFirst);
  order.serverDefault = canListCurrent ? currentFirst : (latestFirst ?? type.choices.read([defaultSort]));

  function findSource() {
    // Gives each request a key of its own. For a stateId of "s1" and the name "contacts", the keys
    // are "s1-contacts" and "s1-contacts-current", so the two joined sources stay apart.
    const key = `${stateId}-${name}`;
    const { query, ...request } = findRequest(parameters);
    // The text goes into both the query and the search criteria. "acme" gives params of { $search:
    // 'acme' } and elastic of { searchText: 'acme' }, while an empty text adds no params and
    // leaves elastic empty.
    const search = {
      ...request,
      query: { ...query, ...(searchText && { params: { $search: searchText } }) },
      elastic: searchText ? { searchText } : {},
    };
    // Without a requested order, a type that can be current falls back to currentFirst, so this is
    // true. If the user has chosen another attribute, it is false and a single source is enough.
    const isCurrentFirst = canListCurrent && (order.requested ?? currentFirst).attribute === currentFirst.attribute;
    // The currentFirst choice itself isn't sent as a sort. The order comes from joining two
    // sources, and the full one is sorted by latestFirst. If neither a requested order nor
    // latestFirst exists, no sort is sent.
    const sort = isCurrentFirst ? latestFirst : (order.requested ?? latestFirst);
    const all = relatedSource(stateId, key, {
      ...search,
      elastic: { ...search.elastic, ...(sort && { sort: [sort] }) },
    });
    // The fields from toCurrentSearch come last, so they replace those of the plain search,
    // including its elastic criteria.
    const current = { ...search, ...toCurrentSearch(search, latestFirst) };
    const source = isCurrentFirst ? joinSources(relatedSource(stateId, `${key}-current`, current), all) : all;
    // The server doesn't know records that exist only on the device.
    return { ...source, isLocalOnly: util.Utility.isLocalPrimaryKey(parameters.parentRow.getPrimaryKeyValue()) };
  }

  // Opens the list from its beginning with whatever search text and order are set now, so callers
  // must change those first.
  function restart() {
    records.open(findSource());
    onRestart();
  }

  return {
    entity: type.entity,
    records,
    order,
    actions: createCardActions(visit, parameters, records, type.entity.labelSingular),
    canCreate: observable(type.canCreate),
    // The search text has to be restored before findSource reads it. A returning user's list
    // resumes as far as it had reached, and a first visit opens it from the start.
    start(snapshot) {
      searchText = snapshot?.searchText ?? '';
      if (snapshot) records.resume(findSource(), snapshot.reach);
      else records.open(findSource());
    },
    search(text) {
      // Surrounding spaces are dropped, so "  acme " searches for "acme" and a text of spaces
      // alone brings back the unfiltered list.
      searchText = text.trim();
      restart();
    },
    create: () =>
      onCardCreate({ stateId, objectName, row: parameters.parentRow }, relatedObject, records.collection?.rows ?? []),
  };
}

function createCardActions(
  { stateId }: ScreenVisit,
  { objectName, relatedObject, parentRow }: RelatedParameters,
  records: RecordList,
  labelSingular: string,
): ListedCardActions {
  // A fixed tuple, because it is spread as the last arguments of toggleFavorite and toggleTask.
  // The parent's values are read once, when the list is opened.
  const relation = [
    relatedObject,
    getPrimaryFieldMapping(relatedObject.props?.fieldMapping),
    parentRow.currentValues,
  ] as const;
  // The action runs on the parent record, and the card's own row travels in relatedObject. Custom
  // actions use a separate state id with the suffix "-commit", so their state isn't kept under the
  // id of this list.
  const runAction = (action: ChosenAction, row: model.Row, itemKey: ItemKey) =>
    handleAction(action, objectName, parentRow, CARD_CONTEXT_ITEM_ACTION, {
      stateId: action.value === Constants.ACTION_CUSTOM ? `${stateId}-commit` : stateId,
      storeType: 'list',
      key: row.getPrimaryKeyValue(),
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular,
      relatedObject: { ...relatedObject, itemKey: toPlainKey(itemKey), rowObject: row },
    });

  return {
    gotoSummary(_event, { data }) {
      const row = records.findRow(data.itemKey);
      if (row) handleNavigation(NAVIGATION_ACTION_SUMMARY, relatedObject.name, row, CHILD_LIST_ITEM_ACTION);
    },
    contextualActionHandler({ detail }) {
      const action: ChosenAction = detail.action;
      const { itemKey } = detail;
      const row = records.findRow(itemKey);
      // An action needs both the row and its key. The conversion of a lead is followed first, and
      // the action runs once that has succeeded.
      if (!row || !itemKey) reportMissingRecord();
      else if (action.name === 'convertLeadToOpty')
        void followLeadConversion(stateId, row).then(() => runAction(action, row, itemKey));
      else runAction(action, row, itemKey);
    },
    toggleFavorite({ detail }) {
      logGesture(LIST_TOGGLE_FAVORITE, objectName);
      const row = records.findRow(detail.itemKey);
      if (row) toggleFavorite(row, { objectName }, stateId, records.collection, ...relation);
    },
    toggleTask({ detail }) {
      const row = records.findRow(detail.itemKey);
      // The task is toggled first, and keepInPlace gets the result of that call together with the
      // row.
      if (row) void records.keepInPlace(row, toggleTask(row, { objectName }, stateId, 'list', ...relation));
    },
  };
}
