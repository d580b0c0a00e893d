import { actions, type model, state } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';
import type { Values } from '../templates/record.ts';
import { dependentKeyOf } from '../templates/values/listsOfValues.ts';

/** Whose fields they are: a record's, or those of an item in one of its child collections. */
interface FieldOwner {
  readonly objectName: string;
  readonly row: model.Row;
  readonly childName?: string | undefined;
  readonly childIndex?: number | undefined;
  /** The lists only say what codes mean, and can wait for records. */
  readonly isAhead?: boolean;
}

/**
 * Fetches the lists of values that depend on what the owner has in other fields, as far as they are missing. All others come
 * with the record.
 */
export function fetchDependentLists(owner: FieldOwner, fields: readonly LayoutField[], values: Values): void {
  const { objectName, childName } = owner;
  const lists = state.store.getState().lov[objectName];
  const parents = fields.flatMap((field) => {
    const key = dependentKeyOf(field, { values, childName });
    const { data, isLoading = false } = (key !== undefined && lists?.[key]) || {};
    return key === undefined || data || isLoading ? [] : (field.parentLovName ?? []);
  });
  for (const parent of new Set(parents)) {
    void state.store.dispatch(actions.refreshParentLov(owner, childName ? `${childName}.${parent}` : parent));
  }
}
