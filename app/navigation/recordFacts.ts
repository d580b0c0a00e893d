import type { model } from 'vkcore';
import type { ChildObject, FieldPair, RelatedObject } from './navigationParameters.ts';

type Values = Readonly<Record<string, unknown>>;

/** The title over what belongs to a record: the last attribute that may name it. */
export function getParentRecordName(row: model.Row | undefined): string {
  const attributes = row?.getDefinition().typeDefinition.displayAttributes ?? [];
  const name = attributes.findLast(({ importance }) => importance === 'primary');
  return String((name && row?.get(name.id)) ?? '');
}

/** What asks for the other record of a relation: its own fields, with the values that this side has for them. */
export function getQueryParams(values: Values, mapping: readonly FieldPair[] = []): Values {
  return Object.fromEntries(mapping.map(({ sourceKey, targetKey }) => [targetKey, values[sourceKey]]));
}

export const isManyToMany = ({ props }: RelatedObject): boolean => props?.relationship === 'M2M';

/** The child collection that an entry stands for, its live items, and where the entry's own item is: -1 for nowhere. */
export function findChildItems(row: model.Row | undefined, { name, props, itemKey }: ChildObject) {
  const collection = props?.childName ?? name;
  const count = row?.getChildRowCount(collection) ?? 0;
  const items = Array.from({ length: count }, (_, index) => row?.getChildRow(collection, index) ?? {});
  return { collection, items, index: items.findIndex((item) => itemKey && item[itemKey.name] === itemKey.value) };
}

/** The item of a child collection that an entry stands for. */
export function findChildItem(row: model.Row | undefined, child: ChildObject): Values {
  const { items, index } = findChildItems(row, child);
  return items[index] ?? {};
}
