import { offline, type Runtime } from 'vkcore';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/databaseLoss.ts';

/**
 * Tells the user when changes may be gone with a damaged database, or when there can be none. Records alone come again, which
 * needs no word.
 */
export function alertOnDatabaseLoss(runtime: Runtime): void {
  runtime.fill(offline.reportDatabaseLoss, ({ keptWrites, mayLackWrites }) => {
    if (!mayLackWrites) return;
    const kept = keptWrites > 0 ? say('databaseLoss.KEPT', keptWrites) : say('databaseLoss.NONE_KEPT');
    showAlert({ title: say('databaseLoss.TITLE'), message: `${say('databaseLoss.TEXT')} ${kept}` });
  });
  runtime.fill(offline.reportNoStorage, () => {
    showAlert({ title: say('databaseLoss.NO_COPY_TITLE'), message: say('databaseLoss.NO_COPY') });
  });
}
