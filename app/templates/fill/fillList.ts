/*
 * Turns records into the cards of a list, whether they are top-level records or the child items of
 * a parent record. The data that all cards share is prepared once, then each record is written
 * into the card at its position, and the result replaces the list's contents in one batch.
 * Existing cards are refilled, so each fill has to overwrite what the previous record left behind.
 */
import { batch, type ObservableArray } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { getContextualActionsToBeRendered } from '../contextualActions.ts';
import { rowOf, type ShownRecord } from '../record.ts';
import { fillItem, type ItemTemplate, keyOf, makeItem, replaceItems, type TemplateItem } from '../templateItem.ts';
import { readWholeDays, showCardDates } from '../values/activityDates.ts';
import { ListsOfValues, type LovSlices } from '../values/listsOfValues.ts';
import { write } from '../values/liveValue.ts';
import { readSyncStatus, type SyncStatuses, type WaitingWrite } from './syncStatus.ts';

/** Parent record of a list of child items. */
export interface ParentRecord {
  readonly row: model.Row;
  readonly childName: string;
  readonly labelSingular?: string;
}

/** Data that all cards of a list share. */
export interface ListSource {
  readonly objectType: string;
  readonly lovs: ListsOfValues;
  readonly actions?: readonly ContextualAction[] | undefined;
  /**
   * Without statuses, cards keep the sync status they have. An empty map clears it.
   */
  readonly statuses?: SyncStatuses;
  readonly parent?: ParentRecord | undefined;
}

/**
 * Fills one card, new or reused. `fillItem` has to run first, because the steps after it use the
 * slots and the key that it sets.
 */
export function fillCard(item: TemplateItem, record: ShownRecord, source: ListSource): void {
  const { objectType, lovs, actions, statuses, parent } = source;
  const ownRow = rowOf(record);
  // Child items take their actions and missing values from the parent's row.
  const row = parent?.row ?? ownRow;
  const values = parent ? record.currentValues : readWholeDays(objectType, record.currentValues);
  const child = parent && { childName: parent.childName, childLabel: parent.labelSingular };
  fillItem(item, { objectType, values, lovs, row, ...child });
  showCardDates(objectType, item, values);
  if (row && actions) {
    replaceItems(item.contextualActions, getContextualActionsToBeRendered(actions, row, parent && values));
  }
  // Uses the record's own row, since a child item must not show whether its parent is a favorite.
  if (ownRow) item.isFavorite = write(item.isFavorite, ownRow.isFavorite());
  // On a reused card, the key is that of the new record only after `fillItem`. The empty default
  // removes the previous record's status.
  if (statuses) item.syncStatus.value = statuses.get(keyOf(item)) ?? '';
}

/** Channels by which the app can contact people. */
const usableChannels: ReadonlySet<unknown> = new Set(['Phone', 'Chat', 'Social', 'Web']);
const isUsableChannel = ({ primaryItem }: TemplateItem) => usableChannels.has(primaryItem?.value?.peek());

/** Returns a card for each record. Existing cards are reused by position, so that their elements stay on the page. */
export function makeCards(
  current: readonly TemplateItem[],
  template: ItemTemplate,
  records: readonly ShownRecord[],
  source: ListSource,
): readonly TemplateItem[] {
  const cards = records.map((record, at) => {
    const card = current[at] ?? makeItem(template);
    fillCard(card, record, source);
    return card;
  });
  // Filters after filling, because the check reads the text in the first slot. Cards may then
  // serve other positions next time, which is harmless as they are refilled.
  return source.objectType === 'channels' ? cards.filter(isUsableChannel) : cards;
}

export function populateRowDataIntoListTemplate(
  records: readonly ShownRecord[],
  template: ItemTemplate,
  slices: LovSlices | undefined,
  items: ObservableArray<TemplateItem>,
  actions: readonly ContextualAction[] | undefined,
  waiting: readonly WaitingWrite[] | undefined,
  objectType: string,
  parent?: ParentRecord,
): void {
  const statuses = readSyncStatus(waiting, objectType);
  const lovs = new ListsOfValues(slices);
  // Missing actions become an empty list, so that `fillCard` clears old actions instead of
  // skipping them.
  const source = { objectType, lovs, actions: actions ?? [], statuses, parent };
  batch(() => replaceItems(items, makeCards(items.peek(), template, records, source)));
}
