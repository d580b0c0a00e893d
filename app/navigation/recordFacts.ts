import type { model } from 'vkcore';
import type { ChildObject, FieldPair, RelatedObject } from '../shell/navigationParameters.ts';
import { findItemKeyAfterSync } from '../shell/syncedKeys.ts';

type Values = Readonly<Record<string, unknown>>;

/**
 * Returns the record's name, as a title for lists and forms that belong to the record. If the type has several name
 * attributes, the last one is used.
 */
export function getParentRecordName(row: model.Row | undefined): string {
  const attributes = row?.getDefinition().typeDefinition.displayAttributes ?? [];
  const name = attributes.findLast(({ importance }) => importance === 'primary');
  return String((name && row?.get(name.id)) ?? '');
}

/** Returns query parameters that find the related record: the names of its fields, with the values from this record. */
export function getQueryParams(values: Values, mapping: readonly FieldPair[] = []): Values {
  return Object.fromEntries(mapping.map(({ sourceKey, targetKey }) => [targetKey, values[sourceKey]]));
}

export const isManyToMany = ({ props }: RelatedObject): boolean => props?.relationship === 'M2M';

/**
 * Returns the child collection that a layout's entry describes, with its current items. If the entry refers to one of
 * them, `index` is the position of that item, otherwise -1.
 */
export function findChildItems(row: model.Row | undefined, { name, props, itemKey }: ChildObject) {
  const collection = props?.childName ?? name;
  const count = row?.getChildRowCount(collection) ?? 0;
  const items = Array.from({ length: count }, (_, index) => row?.getChildRow(collection, index) ?? {});
  const findIndex = (value: unknown) =>
    itemKey && value !== undefined ? items.findIndex((item) => item[itemKey.name] === value) : -1;
  const index = findIndex(itemKey?.value);
  const isMissing = row && itemKey && index < 0;
  return { collection, items, index: isMissing ? findIndex(findItemKeyAfterSync(row, itemKey)) : index };
}

/** Returns the child item that a layout's entry refers to. */
export function findChildItem(row: model.Row | undefined, child: ChildObject): Values {
  const { items, index } = findChildItems(row, child);
  return items[index] ?? {};
}

/** Returns the name of the person, or of the record if it doesn't name any. */
export function nameContact(row: model.Row, child?: ChildObject, contact?: model.Row): string {
  const person = child && findChildItem(row, child);
  const name = person?.ContactName ?? person?.AssigneeName ?? person?.PartyName;
  return name ? String(name) : (contact ?? row).getPrimaryDisplayAttributeName();
}
