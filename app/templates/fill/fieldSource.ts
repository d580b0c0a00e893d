import type { model } from 'vkcore';
import type { Values } from '../record.ts';
import type { ListsOfValues } from '../values/listsOfValues.ts';

/** What fields are filled from. */
export interface FieldSource {
  readonly objectType: string;
  readonly values: Values;
  readonly lovs: ListsOfValues;
  /** The record, or the one that the child item belongs to: what expressions are asked of. */
  readonly row?: model.Row | undefined;
  /** The values are those of an item in this child collection. */
  readonly childName?: string | undefined;
  /** What one such item is called. */
  readonly childLabel?: string | undefined;
}
