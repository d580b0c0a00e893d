import { actions, type model, state } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';

/**
 * Requests the lists of values that the displayed codes need, so that they are fetched before the other lists that the
 * app prefetches.
 */
export class UrgentLists {
  readonly #requested = new Set<string>();

  constructor(private readonly objectName: string) {}

  fetch(fields: readonly LayoutField[], childName?: string, row?: model.Row): void {
    const { objectName } = this;
    for (const { name } of fields) {
      const path = childName ? `${childName}.${name}` : name;
      const { isLoading, data } = state.store.getState().lov[objectName]?.[path] ?? {};
      if (!isLoading || data || this.#requested.has(path)) continue;
      this.#requested.add(path);
      const request = { objectName, childName, row, isPrefetched: true, isNeededByCards: true };
      void state.store.dispatch(actions.fetchLov(request, path, row));
    }
  }
}
