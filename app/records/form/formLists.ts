import { actions, log, type model, offline, Runtime, util } from 'vkcore';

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

/** Types whose forms open from the cards and pages of other types. */
const callTypes = ['interactions', 'wrapUps'];

/**
 * Stores the lists of values for the forms that users can open from the records of a type, because they may be offline
 * by then. Includes the lists that depend on another field, such as the reasons for winning and losing a deal.
 */
export async function storeFormLists(objectName: string): Promise<void> {
  const { ended } = Runtime.current;
  // Without the database, each visit would fetch the lists again.
  if ((await offline.PersistenceManager.getInstance()).isInOtherTab()) return;
  for (const owner of new Set([objectName, ...callTypes])) {
    if (ended.aborted || util.Utility.isOffline()) return;
    try {
      await actions.LovPrefetcher.fetchLovDataForShapeTypeForTraversal(owner, 'detail', { objectName: owner });
    } catch (error) {
      log.VKCoreLogger.getLogger().error(`Failed to store the lists of values for ${owner}: `, error);
    }
  }
}
