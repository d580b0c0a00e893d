import { offline, type Runtime } from 'vkcore';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/databaseLoss.ts';

/**
 * Informs the user if a damaged database may have lost changes, or if the app can't store any data. Lost records are
 * fetched again, so they need no message.
 */
export function alertOnDatabaseLoss(runtime: Runtime): void {
  runtime.provide(offline.reportDatabaseLoss, ({ keptWrites, mayHaveLostWrites }) => {
    if (!mayHaveLostWrites) return;
    const keptText = keptWrites > 0 ? say('databaseLoss.KEPT', keptWrites) : say('databaseLoss.NONE_KEPT');
    showAlert({ title: say('databaseLoss.TITLE'), message: `${say('databaseLoss.TEXT')} ${keptText}` });
  });
  runtime.provide(offline.reportNoStorage, () => {
    showAlert({ title: say('databaseLoss.NO_COPY_TITLE'), message: say('databaseLoss.NO_COPY') });
  });
}
