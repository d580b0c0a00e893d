import type { model } from 'vkcore';
import type { Values } from '../record.ts';
import type { ListsOfValues } from '../values/listsOfValues.ts';

/** Data to fill fields with. */
export interface FieldSource {
  readonly objectType: string;
  readonly values: Values;
  readonly lovs: ListsOfValues;
  /** The record, or the parent record of a child item. Expressions are evaluated for it. */
  readonly row?: model.Row | undefined;
  /** Set if the values belong to an item of this child collection. */
  readonly childName?: string | undefined;
  /** Label of a single child item. */
  readonly childLabel?: string | undefined;
}
