import { actions, type Runtime } from 'vkcore';
import { say } from '../i18n/saving.ts';
import { showMessage } from './dialogUtils.ts';

/** Notifies the user when a company's script has failed after a save, so that they know that the record is saved. */
export function alertOnFailedScripts(runtime: Runtime): void {
  runtime.provide(actions.reportScriptFailure, (reason) => {
    const message = reason
      ? say('errorMessages.AFTER_SAVE_FAILED', reason)
      : say('errorMessages.AFTER_SAVE_FAILED_SILENTLY');
    // Shown as a banner, because the form closes at the same time and removes its messages.
    showMessage({ message, messageId: 'failedAfterSave', type: 'MESSAGE_TYPE_INFO', isToastBanner: true });
  });
}
