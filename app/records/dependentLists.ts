import { actions, type model, state } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';
import { isEmpty, type Values } from '../templates/record.ts';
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

/**
 * Fetches the lists that explain the codes of displayed records: once for each value on which a list depends, and again
 * if that has failed.
 */
export class DependentLists {
  /**
   * The store's entry for each list at the time of its request. As long as the entry is the same, there's no answer.
   */
  readonly #requested = new Map<string, unknown>();

  fetch(owner: FieldOwner, fields: readonly LayoutField[], values: Values): void {
    const { objectName, childName } = owner;
    const lists = state.store.getState().lov[objectName];
    const missingFields = fields.filter((field) => {
      const key = isEmpty(values[field.name]) ? undefined : dependentKeyOf(field, { values, childName });
      if (key === undefined) return false;
      // The parent list is fetched first. If that fails, the dependent list has no entry.
      const entry =
        lists?.[key] ?? lists?.[childName ? `${childName}.${field.parentLovName}` : `${field.parentLovName}`];
      const isUnanswered = entry === this.#requested.get(key) || entry?.isLoading;
      if (this.#requested.has(key) && (isUnanswered || entry?.data)) return false;
      this.#requested.set(key, entry);
      return true;
    });
    if (missingFields.length > 0) fetchDependentLists(owner, missingFields, values);
  }

  /** Returns the number of requested lists that have arrived. */
  countLoaded(lists: state.State['lov'][string] | undefined): number {
    return [...this.#requested.keys()].filter((key) => lists?.[key]?.data).length;
  }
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
