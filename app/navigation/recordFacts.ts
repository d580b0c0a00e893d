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

/** The item of a child collection that an entry stands for. */
export function findChildItem(row: model.Row | undefined, { name, props, itemKey }: ChildObject): Values {
  const collection = props?.childName ?? name;
  const count = row?.getChildRowCount(collection) ?? 0;
  const items = Array.from({ length: count }, (_, index) => row?.getChildRow(collection, index));
  return items.find((item) => itemKey && item?.[itemKey.name] === itemKey.value) ?? {};
}
