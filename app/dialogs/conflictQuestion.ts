import { actions, type Runtime } from 'vkcore';
import { say } from '../i18n/saving.ts';
import { showConfirm } from './dialogUtils.ts';

/**
 * Lets the user decide whose values stand, where a save or a deletion can't wait for that among the waiting changes. Both
 * tell the reason in the user's language.
 */
export function askAboutConflicts(runtime: Runtime): void {
  runtime.fill(actions.writeReasons, {
    changedFields: (labels) => say('conflict.CHANGED_FIELDS', labels),
    changedRecord: () => say('conflict.CHANGED_RECORD'),
    sentBefore: () => say('conflict.SENT_BEFORE'),
  });
  runtime.fill(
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
