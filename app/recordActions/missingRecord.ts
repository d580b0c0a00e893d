import { showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';

/** Call this if the record of a chosen action has left the page while its menu was open. */
export const reportMissingRecord = (): void => showMessage({ message: say('actions.recordLeft') });
