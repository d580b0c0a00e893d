/*
 * Opens the list of items in one of a record's child collections. The current parent row is the
 * shared state: store followers replace it through show, while the list, its source and the card
 * actions read it through functions and so see the latest one. A row may contain just the first
 * items, in which case the rest is loaded page by page and the row is shown again. The returned
 * object must be started before it displays anything.
 */
import { computed, observable } from 'kxs/kxobservable';
import { actions, model, services, state, util } from 'vkcore';
import { bucketTitlesOf } from '../../kestrix-composites/kx-vkm/shared/strip/stripRows.ts';
import { getChildLayout, getEntityDetails, ViewTypes } from '../../layout/viewConstructor.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isManyToMany } from '../../navigation/recordFacts.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { type ChosenAction, handleAction } from '../../recordActions/handleAction.ts';
import { RecordList } from '../../records/list/recordList.ts';
import { childSource } from '../../records/list/rowSource.ts';
import { toPlainKey } from '../../records/relation.ts';
import { onCardCreate } from '../../records/relationUtils.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import type { ChildObject } from '../../shell/navigationParameters.ts';
import { getCreateEnabledForChild } from '../../templates/contextualActions.ts';
import { isDrilldownDisabledForChildRecord } from '../../templates/fill/conditions.ts';
import { newestFirst } from '../../templates/fill/newestFirst.ts';
import { findItemUsingKey } from '../../templates/findItems.ts';
import { isCutOff, isValues, itemsOf, type ShownRecord } from '../../templates/record.ts';
import { fieldsOf } from '../../templates/templateItem.ts';
import {
  CHILD_LIST_CREATE_CHILD,
  CHILD_LIST_ITEM_ACTION,
  NAVIGATION_ACTION_CHILD_DRILLDOWN,
} from '../../vocabulary/constants.ts';
import { showJoinedRecords } from '../summary/joinedRecords.ts';
import { findPictureKey } from '../summary/pictures.ts';
import type { ListedCardActions, ShownList } from './shownList.ts';
import { TextFilter } from './textFilter.ts';

const {
  CHILD_FETCH_LIMIT: pageSize,
  DATA_FETCH_SOURCE_LOCAL: local,
  DATA_FETCH_SOURCE_REMOTE: remote,
} = util.Constants;

/** Returns the offset of the next page. Items that were added or removed in the meantime don't change it. */
function findNextOffset(row: model.Row, childName: string): number {
  const collection = row.get(childName);
  const { offset, limit } = isValues(collection) ? collection : {};
  // An offset of 10 and a limit of 10 lead to 20, even if an item was deleted and 19 remain.
  // Without a limit, the number of items present is added instead.
  return Number(offset ?? 0) + Number(limit ?? row.getChildRowCount(childName));
}

/** Loads the remaining items of a child collection from the server, or from the device when offline. Never rejects. */
async function fetchOtherItems(row: model.Row, childName: string): Promise<void> {
  const source = util.Utility.isOnline() ? remote : local;
  const manager = new services.DataManager();
  // Each round loads one page into the row. It ends when the collection is complete, when a
  // request reports failure or when a page didn't change the number of items. Without the last
  // check, a server that keeps answering with the same items would cause an endless loop.
  while (isCutOff(row.currentValues, childName)) {
    const count = row.getChildRowCount(childName);
    const offset = findNextOffset(row, childName);
    const isAdded = await manager.fetchSortedChildObects(childName, row, undefined, source, offset, pageSize);
    if (!isAdded || row.getChildRowCount(childName) === count) return;
  }
}

/** Identifies the items in one of a record's child collections. */
export interface ChildParameters {
  readonly objectName: string;
  readonly childObject: ChildObject;
  readonly parentRow: model.Row;
}

const { CARD_CONTEXT_ITEM_ACTION } = model.UserActionType;

/** The participants of wrap-ups use the layout of interactions. */
const layoutOwnerOf = (objectName: string, childName: string) =>
  objectName === 'wrapUps' && childName === 'InteractionParticipants' ? 'interactions' : objectName;

export async function openChildItems(
  visit: ScreenVisit,
  { objectName, childObject, ...opened }: ChildParameters,
  onRestart: () => void,
): Promise<ShownList> {
  const { stateId } = visit;
  const { name: childName, isParentEdit = false } = childObject;
  const layoutOwner = layoutOwnerOf(objectName, childName);
  const [[template], entity] = await Promise.all([
    getChildLayout(layoutOwner, childName, ViewTypes.LIST),
    getEntityDetails(layoutOwner, childName),
  ]);
  if (!template) throw new Error('The layout has no card');
  const layoutActions = template.contextualActions ?? [];
  const filter = new TextFilter();
  // Undefined if no field of the layout is bucketized. The list then has no date order of its own.
  const dateName = fieldsOf(template).find(({ bucketize }) => bucketize)?.name;
  /**
   * Filters the items. If months are shown as headings, also sorts by date. Items without a date come first, before all
   * headings.
   */
  const arrange = (records: readonly ShownRecord[]) => {
    // A missing date becomes an empty string, which sorts before any other text. Dates such as
    // 2026-01-20 and 2026-03-05 are in the right order when compared as text.
    const dateOf = ({ currentValues }: ShownRecord) => String((dateName && currentValues[dateName]) ?? '');
    const found = newestFirst(childName, filter.select(records));
    // For 2026-01-20 and 2026-03-05 this gives 0 - 1 = -1, so January comes first. Equal dates
    // give 0 and keep the order from newestFirst, because the sort is stable.
    return dateName
      ? found.toSorted((one, other) => Number(dateOf(one) > dateOf(other)) - Number(dateOf(one) < dateOf(other)))
      : found;
  };
  const canCreate = observable(false);
  // Replaced by show. Code that outlives a call must read this variable again and not keep its
  // value.
  let { parentRow } = opened;

  const records = new RecordList({
    stateId,
    objectName,
    template,
    actions: layoutActions.filter(({ name }) => name !== 'create'),
    parent: {
      // A getter, so that the list sees the row that is current at the time of the access.
      get row() {
        return parentRow;
      },
      childName,
      labelSingular: entity.labelSingular,
    },
    arrange,
    findPictureKey({ itemKey }) {
      const item = itemKey && findItemUsingKey(itemsOf(parentRow.currentValues, childName), itemKey);
      return item && findPictureKey(item, childName, childObject.props?.fieldMapping?.[0]?.sourceKey);
    },
  });
  const cards = records.cards.items;
  const months = computed(() => bucketTitlesOf(cards.value));
  // Copies the titles to the cards by position. A card without a title gets an empty one, which
  // also clears a heading left from an earlier order.
  const showMonths = () => {
    for (const [index, { bucketTitle }] of cards.peek().entries()) bucketTitle.value = months.value[index] ?? '';
  };
  const source = childSource(() => parentRow, childName, childObject.props);

  // Without an argument, displays the current row again, which is what changes made in place need.
  // The right to create is determined anew because it depends on the row.
  const show = (row = parentRow) => {
    parentRow = row;
    [canCreate.value] = getCreateEnabledForChild(layoutActions, row);
    records.refresh();
  };
  /** Ignores an answer that contains only the record's first items, so that the list doesn't get shorter. */
  const showUnlessCutOff = (row: model.Row) => {
    // With five items shown, a cut-off answer with two is ignored. A complete answer with four is
    // shown, because an item was really removed.
    const isShorter = row.getChildRowCount(childName) < parentRow.getChildRowCount(childName);
    if (!isShorter || !isCutOff(row.currentValues, childName)) show(row);
  };
  // The row whose items were requested last. If a newer row arrives during loading, the older load
  // finishes without showing its result.
  let latestRow = parentRow;
  const loadOtherItems = async (row: model.Row) => {
    latestRow = row;
    if (!isCutOff(row.currentValues, childName)) return;
    await fetchOtherItems(row, childName);
    // Also shows the items that were added before a failed request.
    if (latestRow === row && !visit.isOver) show(row);
  };
  // Headings follow the order of the cards, so they are written again whenever the computed titles
  // change.
  visit.onEnd(() => records.end(), months.subscribe(showMonths));
  visit.follow(
    ({ detail }) => detail[stateId]?.data?.rows[0],
    (row) => row && showUnlessCutOff(row),
  );
  // The follower above shows a row as soon as it is in the store. This one waits until the entry
  // is settled, and then completes the collection.
  visit.follow(
    ({ detail }) => {
      const entry = detail[stateId];
      return state.isSettled(entry) ? entry.data?.rows[0] : undefined;
    },
    (row) => row && void loadOtherItems(row),
  );
  // Changes are made in place, and also reverted in place if the server refuses them.
  visit.follow(
    ({ row }) => row[`${stateId}-commit`]?.isLoading,
    () => show(),
  );

  return {
    entity,
    records,
    isChild: true,
    canCreate,
    actions: createCardActions(stateId, { objectName, childObject }, entity.labelSingular, () => parentRow, show),
    start(snapshot) {
      filter.searchText = snapshot?.searchText ?? '';
      records.open(source);
      // Comes after the list has been opened, and sets canCreate for the first time.
      show();
      showJoinedRecords(visit, objectName, { template, childName, cards, findRow: () => parentRow });
      // If pending changes have been sent or discarded in the meantime, an item may no longer exist.
      const isOutdated = snapshot && snapshot.departures !== state.store.getState().ptq.departures;
      // While the parent is being edited, or on a return without departed changes, the row at hand
      // is kept and just completed. In other cases the record is read again, and the answer
      // arrives through the followers above.
      if (isParentEdit || (snapshot && !isOutdated)) {
        void loadOtherItems(parentRow);
        return;
      }
      const request = getRouteDefForDetailRow(objectName, parentRow.currentValues, 'detail');
      void state.store.dispatch(actions.fetchDetail(stateId, request));
    },
    search(searchText) {
      filter.searchText = searchText;
      records.rearrange();
      onRestart();
    },
    create() {
      // For a many-to-many relation, onCardCreate takes over with the parent row. Otherwise the
      // user is taken to the child screen with the type set to create.
      if (isManyToMany(childObject)) {
        onCardCreate({ stateId, objectName, row: parentRow }, childObject, []);
        return;
      }
      handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, parentRow, CHILD_LIST_CREATE_CHILD, {
        childObject: { ...childObject, type: 'create' },
      });
    },
  };
}

/**
 * Takes a function for the parent, because the row may have been replaced between opening the list
 * and tapping a card.
 */
function createCardActions(
  stateId: string,
  { objectName, childObject }: Omit<ChildParameters, 'parentRow'>,
  labelSingular: string,
  findParent: () => model.Row,
  onChange: () => void,
): ListedCardActions {
  const { childName = childObject.name, disableDrilldown } = childObject.props ?? {};
  return {
    gotoSummary(_event, { data }) {
      const itemKey = data.itemKey && toPlainKey(data.itemKey);
      // Cards without a key can't be opened, and neither can addresses.
      if (!itemKey || childName === 'Address') return;
      const parentRow = findParent();
      if (isDrilldownDisabledForChildRecord(disableDrilldown, parentRow, childName, itemKey)) return;
      handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, parentRow, CHILD_LIST_ITEM_ACTION, {
        childObject: { ...childObject, itemKey },
      });
    },
    contextualActionHandler({ detail }) {
      const action: ChosenAction = detail.action;
      const itemKey = detail.itemKey && toPlainKey(detail.itemKey);
      if (!itemKey) return;
      const isChanged = handleAction(action, objectName, findParent(), CARD_CONTEXT_ITEM_ACTION, {
        stateId,
        storeType: 'list',
        key: itemKey.value,
        childObject: { ...childObject, itemKey },
        childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
        labelSingular,
      });
      // Called without a row, so the list displays the current parent row again with the changes
      // made in it.
      if (isChanged === true) onChange();
    },
  };
}
