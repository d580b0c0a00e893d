import { actions, type model } from 'vkcore';

/** Fetches what the fields of a form are chosen from, as far as it is not known yet. */
export function fetchFormLists(objectName: string, row: model.Row): void {
  // The form for what came of a call is filled in together with the call.
  for (const owner of objectName === 'wrapUps' ? [objectName, 'interactions'] : [objectName]) {
    void actions.LovPrefetcher.fetchLovDataForShapeType(owner, 'detail', { objectName: owner, row, isAhead: false });
  }
}
