import { actions, type model, state } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';
import type { Values } from '../templates/record.ts';
import { dependentKeyOf } from '../templates/values/listsOfValues.ts';

/** Owner of the fields: a record, or an item in one of its child collections. */
interface FieldOwner {
  readonly objectName: string;
  readonly row: model.Row;
  readonly childName?: string | undefined;
  readonly childIndex?: number | undefined;
  /** True if the lists only provide texts for codes. They can then wait until the records are loaded. */
  readonly isPrefetched?: boolean;
}

/** Fetches missing lists of values that depend on the owner's other fields. All other lists come with the record. */
export function fetchDependentLists(owner: FieldOwner, fields: readonly LayoutField[], values: Values): void {
  const { objectName, childName } = owner;
  const lists = state.store.getState().lov[objectName];
  const parentLists = fields.flatMap((field) => {
    const key = dependentKeyOf(field, { values, childName });
    const { data, isLoading = false } = (key !== undefined && lists?.[key]) || {};
    return key === undefined || data || isLoading ? [] : (field.parentLovName ?? []);
  });
  for (const parent of new Set(parentLists)) {
    void state.store.dispatch(actions.refreshParentLov(owner, childName ? `${childName}.${parent}` : parent));
  }
}
