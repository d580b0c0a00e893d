import { actions, type Runtime } from 'vkcore';
import { say } from '../i18n/saving.ts';
import { showMessage } from './dialogUtils.ts';

/** Tells the user when a company's script has failed after a save, so that nobody takes the record for unsaved. */
export function alertOnFailedScripts(runtime: Runtime): void {
  runtime.fill(actions.reportScriptFailure, (reason) => {
    const message = reason
      ? say('errorMessages.AFTER_SAVE_FAILED', reason)
      : say('errorMessages.AFTER_SAVE_FAILED_SILENTLY');
    // The form closes at the same time, and must not take the message along.
    showMessage({ message, messageId: 'failedAfterSave', type: 'MESSAGE_TYPE_INFO', isToastBanner: true });
  });
}
