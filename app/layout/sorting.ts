import { type Observable, observable } from 'kxs/kxobservable';
import { getTypeDefinition } from '../userAccess/entityDetails.ts';
import type { FieldDefinition } from './definition.ts';

export interface SortAttribute {
  readonly name: string;
  readonly label: string;
  readonly selected: Observable<boolean>;
}

export interface DefaultSort {
  readonly name: string;
  readonly direction: string;
  readonly label: string;
}

/** What a list can be sorted by: what its cards show, as far as it has an order. */
export async function getSortAttributes(
  objectType: string,
  fields: readonly FieldDefinition[],
): Promise<readonly SortAttribute[]> {
  const type = await getTypeDefinition(objectType);
  return [...new Set(fields.map(({ name }) => name))].flatMap((name) => {
    const attribute = type.getAttribute(name);
    if (!attribute?.label || attribute.type === 'attachment' || name === type.primaryKey) return [];
    return { name, label: attribute.label, selected: observable(false) };
  });
}

/** The usual order of a type's lists. Null where there are orders, but no usual one; undefined where there are none. */
export async function getDefaultSortAttributeForRelated(objectType: string): Promise<DefaultSort | null | undefined> {
  const type = await getTypeDefinition(objectType);
  const orders = [...type.shapeTypes.values()].findLast(({ viewType }) => viewType === 'list')?.orderBy;
  if (!orders || orders.size === 0) return undefined;
  const usual = orders.get('default');
  if (!usual) return null;
  const { columnName, sortOrder, name } = usual;
  return { name: columnName, direction: sortOrder, label: type.getAttribute(columnName)?.label ?? name };
}
