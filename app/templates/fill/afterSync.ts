import { batch, type ObservableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import { isEmpty, itemsOf, type Values } from '../record.ts';
import { fieldsOf, keyOf, nameItem, type TemplateItem } from '../templateItem.ts';
import { ListsOfValues, type LovSlices } from '../values/listsOfValues.ts';
import { fillField } from './fillField.ts';
import { fillCard } from './fillList.ts';

/** Results of queued writes, by the keys that the records had before they were sent. */
export type ProcessedWrites = Readonly<Record<string, { readonly row?: model.Row | null } | undefined>>;

export const getRowAfterSync = (
  row: model.Row | undefined,
  processed: ProcessedWrites | undefined,
): model.Row | undefined => processed?.[String(row?.getPrimaryKeyValue())]?.row ?? undefined;

/**
 * Updates the cards and rows of a list with the records that the server returned. Returns the position of each record's
 * card, or -1 if it has none.
 */
export function updateListAfterSync(
  items: ObservableArray<TemplateItem>,
  processed: ProcessedWrites,
  objectType: string,
  rows: model.Row[] = [],
): Readonly<Record<string, number>> {
  const source = { objectType, lovs: new ListsOfValues(state.store.getState().lov[objectType]) };
  const cards = items.peek();
  const cardIndexes = new Map(cards.map((card, at) => [keyOf(card), at]));
  batch(() => {
    for (const [key, entry] of Object.entries(processed)) {
      const card = cards[cardIndexes.get(key) ?? -1];
      if (card && entry?.row) fillCard(card, entry.row, source);
    }
  });
  for (const [at, row] of rows.entries()) rows[at] = getRowAfterSync(row, processed) ?? row;
  return Object.fromEntries(Object.keys(processed).map((key) => [key, cardIndexes.get(key) ?? -1]));
}

/**
 * Fills the cards of a many-to-many collection with the related records. Each card represents a link to one of them.
 */
export function updateRelatedObjectDataforMM(
  relatedRows: readonly model.Row[],
  slices: LovSlices | undefined,
  items: ObservableArray<TemplateItem>,
  objectType: string,
  parentRow: model.Row,
  childName: string,
): void {
  const lovs = new ListsOfValues(slices);
  const links = itemsOf(parentRow.currentValues, childName);
  const linkOf = ({ itemKey }: TemplateItem): Values | undefined =>
    itemKey && links.find((link) => link[itemKey.name] === itemKey.value?.peek());
  const indexes = new Map<string, ReadonlyMap<string, model.Row>>();
  const findBy = (targetKey: string, value: unknown) => {
    const index = indexes.get(targetKey) ?? new Map(relatedRows.map((row) => [String(row.get(targetKey)), row]));
    indexes.set(targetKey, index);
    return index.get(String(value));
  };
  batch(() => {
    for (const card of items.peek()) {
      const link = linkOf(card);
      for (const field of fieldsOf(card)) {
        const { targetEntity, sourceKey = '', targetKey = '' } = field.props ?? {};
        const target = targetEntity === objectType && link?.[sourceKey];
        const row = isEmpty(target) ? undefined : findBy(targetKey, target);
        if (row) fillField(field, { objectType, values: row.currentValues, lovs, row });
      }
      // The card's label may come from one of these fields.
      nameItem(card, parentRow._getResourceName());
    }
  });
}
