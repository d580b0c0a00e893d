/*
 * Keeps track of the fields that a user has edited in the child items of a record until the record
 * is saved. Each edit is merged into what is known of the same item, which is recognized by its
 * list and primary key. Positions are looked up again on reading, because they shift when items
 * are added or removed.
 */
import { model, Runtime, util } from 'vkcore';
import { itemsOf } from '../../templates/record.ts';
import type { EditedItem } from './newerAnswer.ts';

interface KeyedItem extends EditedItem {
  readonly key: unknown;
}

class EditedItems {
  /**
   * Weak keys let the remembered items go together with their record.
   */
  readonly byRecord = new WeakMap<model.Row, readonly KeyedItem[]>();
}

const getItemsByRecord = () => Runtime.current.get(EditedItems).byRecord;

const keyOf = (record: model.Row, childName: string, index: number): unknown =>
  record.getChildRow(childName, index)?.[getKeyName(record, childName)];

const getKeyName = (record: model.Row, childName: string) =>
  model.Row.getChildPrimaryKeyName(childName, record.getDefinition().typeDefinition) ?? '';

/** Remembers which fields the user has edited in a child item. The item is saved later, with its record. */
export function rememberEditedItem(record: model.Row, item: EditedItem): void {
  // The index must be the item's position at this moment, as the key is read from there.
  const key = keyOf(record, item.childName, item.index);
  const items = getItemsByRecord().get(record) ?? [];
  const isSameItem = (other: KeyedItem) => other.childName === item.childName && util.isSameKey(other.key, key);
  const earlierFields = items.find(isSameItem)?.editedFields ?? [];
  const editedFields = [...new Set([...earlierFields, ...item.editedFields])];
  // A field edited earlier stays edited, even if a later edit of the item reports it as untouched.
  const untouchedFields = item.untouchedFields.filter((name) => !editedFields.includes(name));
  const others = items.filter((other) => !isSameItem(other));
  getItemsByRecord().set(record, [...others, { ...item, key, editedFields, untouchedFields }]);
}

/** Returns the child items that the user has edited, with their current positions in the record. */
export function findEditedItems(record: model.Row): readonly EditedItem[] {
  return (getItemsByRecord().get(record) ?? []).flatMap((item) => {
    const keyName = getKeyName(record, item.childName);
    const items = itemsOf(record.currentValues, item.childName);
    const index = items.findIndex((each) => util.isSameKey(each[keyName], item.key));
    // An item that is no longer in the record is left out.
    return index < 0 ? [] : [{ ...item, index }];
  });
}
