import { Config } from 'kxs/kxconfig';
import { actions, type Runtime } from 'vkcore';
import { saving } from '../i18n/saving.ts';
import { translate } from '../i18n/translate.ts';
import { showConfirm } from './dialogUtils.ts';

void Config.addStrings({ root: saving });

/**
 * Lets the user decide whose values stand, where a save or a deletion can't wait for that among the waiting changes. Both
 * tell the reason in the user's language.
 */
export function askAboutConflicts(runtime: Runtime): void {
  runtime.fill(actions.writeReasons, {
    changedFields: (labels) => translate('conflict.CHANGED_FIELDS', labels),
    changedRecord: () => translate('conflict.CHANGED_RECORD'),
    sentBefore: () => translate('conflict.SENT_BEFORE'),
  });
  runtime.fill(
    actions.askToInsist,
    ({ reason, isDeletion }) =>
      new Promise((resolve) => {
        showConfirm({
          title: translate(isDeletion ? 'conflict.DELETE_TITLE' : 'conflict.SAVE_TITLE'),
          message: reason,
          items: [
            { id: 'insist', label: translate(isDeletion ? 'conflict.DELETE' : 'conflict.SAVE') },
            { id: 'leave', label: translate(isDeletion ? 'conflict.KEEP' : 'conflict.LEAVE') },
          ],
          callback: (answer) => resolve(answer?.id === 'insist'),
        });
      }),
  );
}
