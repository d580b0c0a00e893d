/*
 * Fills the cards of a list with top-level records or with the items of a parent's child
 * collection. Lists of values and sync statuses are prepared once, then each record is written
 * into a card and the list is replaced in one batch. With a parent, the contextual actions depend
 * on the parent's row, while the favorite mark still comes from the record's own row.
 */
import { batch, type ObservableArray } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import type { ContextualAction } from '../layout/contextualAction.ts';
import { readWholeDays, showCallDates } from './activityDates.ts';
import { getContextualActionsToBeRendered } from './contextualActions.ts';
import { ListsOfValues, type LovSlices } from './listsOfValues.ts';
import { write } from './liveValue.ts';
import { rowOf, type ShownRecord } from './record.ts';
import { readSyncStatus, type WaitingWrite } from './syncStatus.ts';
import {
  fieldsOf,
  fillItem,
  type ItemTemplate,
  keyOf,
  makeItem,
  replaceItems,
  type TemplateItem,
} from './templateItem.ts';

/** For a list of the items in one child collection. */
export interface ParentRecord {
  readonly row: model.Row;
  readonly childName: string;
  readonly labelSingular?: string;
}

/** The app can only contact people by these. */
const usableChannels: ReadonlySet<unknown> = new Set(['Phone', 'Chat', 'Social', 'Web']);

/**
 * Makes the cards of a list show these records. Cards are used again by their place: one that shows another record now
 * keeps its element on the page.
 */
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
  const lovs = new ListsOfValues(slices);
  const statuses = readSyncStatus(waiting, objectType);
  const held = items.peek();

  const fill = (item: TemplateItem, record: ShownRecord) => {
    const row = parent?.row ?? rowOf(record);
    const values = parent ? record.currentValues : readWholeDays(objectType, record.currentValues);
    const child = parent && { childName: parent.childName, childLabel: parent.labelSingular };
    fillItem(item, { objectType, values, lovs, row, ...child });
    showCallDates(objectType, fieldsOf(item), values);
    if (row) {
      const offered = getContextualActionsToBeRendered(actions, row, parent && record.currentValues);
      replaceItems(item.contextualActions, offered);
    }
    const own = rowOf(record);
    if (own) item.isFavorite = write(item.isFavorite, own.isFavorite());
    // Looked up by the card's key, so this has to follow fillItem: a reused card may have held
    // another record until then.
    item.syncStatus.value = statuses.get(keyOf(item)) ?? '';
    return item;
  };

  batch(() => {
    // With five cards and three records, the first three cards are refilled and the others
    // dropped. With more records than cards, the rest are made from the template.
    const filled = records.map((record, at) => fill(held[at] ?? makeItem(template), record));
    // Tests the value that the card holds now, so it must run after filling. A card without a
    // primary item gives undefined and is left out.
    const isShown = ({ primaryItem }: TemplateItem) => usableChannels.has(primaryItem?.value?.peek());
    replaceItems(items, objectType === 'channels' ? filled.filter(isShown) : filled);
  });
}
