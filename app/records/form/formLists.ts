import { actions, log, type model, util } from 'vkcore';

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

/**
 * Stores the lists that depend on another field, such as the reasons for winning and losing a deal, because users may
 * change that field offline.
 */
export async function storeDependentLists(objectName: string): Promise<void> {
  if (util.Utility.isOffline()) return;
  try {
    await actions.LovPrefetcher.fetchLovDataForShapeTypeForTraversal(objectName, 'detail', { objectName });
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`Failed to store the lists of values for ${objectName}: `, error);
  }
}
