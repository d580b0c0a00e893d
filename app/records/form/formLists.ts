import { actions, type model } from 'vkcore';

/** Fetches missing lists of values for the fields of a form. */
export function fetchFormLists(objectName: string, row: model.Row): void {
  // The form for a wrap-up also contains the fields of its interaction.
  for (const owner of objectName === 'wrapUps' ? [objectName, 'interactions'] : [objectName]) {
    void actions.LovPrefetcher.fetchLovDataForShapeType(owner, 'detail', {
      objectName: owner,
      row,
      isPrefetched: false,
    });
  }
}
