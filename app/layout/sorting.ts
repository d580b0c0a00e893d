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

/** Returns the attributes that a list can be sorted by: those on its cards, except for attachments and the key. */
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

/**
 * Returns the default order of a type's lists. Null if none of the type's orders is the default, undefined if it has no
 * orders.
 */
export async function getDefaultSortAttributeForRelated(objectType: string): Promise<DefaultSort | null | undefined> {
  const type = await getTypeDefinition(objectType);
  const orders = [...type.shapeTypes.values()].findLast(({ viewType }) => viewType === 'list')?.orderBy;
  if (!orders || orders.size === 0) return undefined;
  const defaultOrder = orders.get('default');
  if (!defaultOrder) return null;
  const { columnName, sortOrder, name } = defaultOrder;
  return { name: columnName, direction: sortOrder, label: type.getAttribute(columnName)?.label ?? name };
}
