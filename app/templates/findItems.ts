import { unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';
import { type FieldSetTemplate, type SlotName, slotNames } from '../layout/layoutTemplate.ts';
import { findKeyAfterSync } from '../shell/syncedKeys.ts';
import type { Values } from './record.ts';
import { fieldsOf, type ItemTemplate } from './templateItem.ts';

/** Name and value of the attribute that identifies a record. On cards, the value is an observable. */
export interface ItemKey {
  readonly name: string;
  readonly value?: unknown;
}

const isSame = (value: unknown, key: ItemKey) => value !== undefined && value === unwrap(key.value);

/** Also finds a record by the local key that it had before it was synced. */
export function findRowUsingKey(rows: readonly model.Row[], key: ItemKey): model.Row | undefined {
  const find = (sought: ItemKey) => rows.find((row) => isSame(row.get(key.name), sought));
  const { name } = key;
  const objectName = rows[0]?._getResourceName() ?? '';
  return find(key) ?? find({ name, value: findKeyAfterSync(objectName, { name, value: unwrap(key.value) }) });
}

export const findItemUsingKey = <Item extends Values>(items: readonly Item[], key: ItemKey): Item | undefined =>
  items.find((item) => isSame(item[key.name], key));

/** Returns -1 if no item has the key. */
export const findItemIndexUsingKey = (items: readonly Values[], key: ItemKey): number =>
  items.findIndex((item) => isSame(item[key.name], key));

/** Returns the slot of the card in which a field is shown. */
export const findItemTypeForField = (template: ItemTemplate, fieldName: string): SlotName | undefined =>
  slotNames.find((slot) => {
    const field: unknown = Reflect.get(template, slot);
    return typeof field === 'object' && field !== null && Reflect.get(field, 'name') === fieldName;
  });

/** Returns the fields whose values are codes. */
export const getLovFields = (section: ItemTemplate): readonly LayoutField[] =>
  fieldsOf(section).filter(({ isLov }) => isLov);

export const getLovFieldsForSummary = (sections: readonly FieldSetTemplate[]): readonly LayoutField[] =>
  sections.flatMap(getLovFields);
