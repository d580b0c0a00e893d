import { actions, type Runtime } from 'vkcore';
import { say } from '../i18n/saving.ts';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import { showConfirm } from './dialogUtils.ts';

/**
 * Lets the core ask the user whose values to keep after a conflict. It only asks about changes that can't stay in the
 * list of pending changes. Also translates the reasons for conflicts, which that list shows, too.
 */
export function askAboutConflicts(runtime: Runtime): void {
  runtime.provide(actions.writeReasons, {
    changedFields: (labels) => say('conflict.CHANGED_FIELDS', labels),
    changedRecord: () => say('conflict.CHANGED_RECORD'),
    linkedRecords: (names) => say('conflict.LINKED_RECORDS', names),
    closedRecords: (names) => say('conflict.CLOSED_RECORDS', names),
    nameRecord: (type, name) => say('conflict.TYPE_AND_NAME', toMidSentence(type), name),
    deletedItems: (labels) => say('conflict.DELETED_ITEMS', labels),
    sentBefore: () => say('conflict.SENT_BEFORE'),
    withdrawnFields: (labels) => say('conflict.WITHDRAWN_FIELDS', labels),
  });
  runtime.provide(
    actions.askToOverwrite,
    ({ reason, isDeletion }) =>
      new Promise((resolve) => {
        showConfirm({
          title: say(isDeletion ? 'conflict.DELETE_TITLE' : 'conflict.SAVE_TITLE'),
          message: reason,
          items: [
            { id: 'insist', label: say(isDeletion ? 'conflict.DELETE' : 'conflict.SAVE') },
            { id: 'leave', label: say(isDeletion ? 'conflict.KEEP' : 'conflict.LEAVE') },
          ],
          callback: (answer) => resolve(answer?.id === 'insist'),
        });
      }),
  );
}
