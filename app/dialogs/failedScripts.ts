import { Config } from 'kxs/kxconfig';
import { actions, type Runtime } from 'vkcore';
import { saving } from '../i18n/saving.ts';
import { translate } from '../i18n/translate.ts';
import { showMessage } from './dialogUtils.ts';

void Config.addStrings({ root: saving });

/** Tells the user when a company's script has failed after a save, so that nobody takes the record for unsaved. */
export function tellOfFailedScripts(runtime: Runtime): void {
  runtime.fill(actions.tellFailureAfterSave, (reason) => {
    const message = reason
      ? translate('errorMessages.AFTER_SAVE_FAILED', reason)
      : translate('errorMessages.AFTER_SAVE_FAILED_SILENTLY');
    // The form closes at the same time, and must not take the message along.
    showMessage({ message, messageId: 'failedAfterSave', type: 'MESSAGE_TYPE_INFO', isToastBanner: true });
  });
}
