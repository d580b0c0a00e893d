import { Config } from 'kxs/kxconfig';
import { offline, type Runtime } from 'vkcore';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { databaseLoss } from '../i18n/databaseLoss.ts';
import { translate } from '../i18n/translate.ts';

void Config.addStrings({ root: databaseLoss });

/**
 * Tells the user when changes may be gone with a damaged database, or when there can be none. Records alone come again, which
 * needs no word.
 */
export function tellOfDatabaseLoss(runtime: Runtime): void {
  runtime.fill(offline.tellDatabaseLoss, ({ keptWrites, mayLackWrites }) => {
    if (!mayLackWrites) return;
    const kept = keptWrites > 0 ? translate('databaseLoss.KEPT', keptWrites) : translate('databaseLoss.NONE_KEPT');
    showAlert({ title: translate('databaseLoss.TITLE'), message: `${translate('databaseLoss.TEXT')} ${kept}` });
  });
  runtime.fill(offline.tellNothingKept, () => {
    showAlert({ title: translate('databaseLoss.NO_COPY_TITLE'), message: translate('databaseLoss.NO_COPY') });
  });
}
