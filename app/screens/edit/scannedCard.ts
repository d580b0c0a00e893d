import type { model, scan } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/scan.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import type { ContextParams } from '../../shell/navigationParameters.ts';
import { isEmpty } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';
import { describeScanFailure } from './scanFailure.ts';

/** Milliseconds until the message disappears. It covers the fields that the user has to check. */
const readingTime = 10_000;

async function recognize(visit: ScreenVisit, { url, photoTaken }: ContextParams): Promise<scan.CardFields> {
  const { cancelScanProcess, contactCardRecognize } = await import('../../device/imageProcessing.ts');
  return new Promise((resolve, reject) => {
    let isRunning = true;
    visit.onEnd(() => isRunning && cancelScanProcess());
    void contactCardRecognize(url, photoTaken === true, resolve, reject).finally(() => {
      isRunning = false;
    });
  });
}

/** Returns the data of a business card. If the card can't be read, leaves the screen. */
export async function readCard(
  visit: ScreenVisit,
  objectName: string,
  context: ContextParams,
): Promise<scan.CardFields | undefined> {
  try {
    return await recognize(visit, context);
  } catch (error) {
    if (visit.isOver) return undefined;
    handleNavigation(Constants.NAVIGATION_ACTION_BACK);
    const failure = describeScanFailure(error, objectName === 'leads');
    if (failure) {
      showMessage({
        message: `${say(failure.base, failure.value)} ${say(failure.hint)}`,
        messageId: `message-${visit.stateId}`,
        type: 'MESSAGE_TYPE_ERROR',
        doNotClearMessages: true,
      });
    }
  }
  // Stays pending until the screen is closed. Otherwise, the screen would report a missing record.
  return new Promise((resolve) => visit.onEnd(() => resolve(undefined)));
}

/**
 * Fills in the card's data, except for the account if the new record already has one. Other fields keep their values.
 */
export async function fillInCard(row: model.Row, objectName: string, fields: scan.CardFields): Promise<void> {
  const { AccountPartyId, AccountName } = row.currentValues;
  const { transformCard } = await import('../../device/cardValues.ts');
  const { payload, recognizedFields } = await transformCard(row, objectName, fields);
  row.setCurrentValues({ ...payload, ...(!isEmpty(AccountPartyId) && { AccountPartyId, AccountName }) });
  if (recognizedFields.length === 0) return;
  const base = recognizedFields.length === 1 ? 'SCAN_PARTIAL_SCAN_BASE_SINGULAR' : 'SCAN_PARTIAL_SCAN_BASE_PLURAL';
  const hint = objectName === 'leads' ? 'LEAD_SCAN_PARTIAL_SCAN_HINT' : 'CONTACT_SCAN_PARTIAL_SCAN_HINT';
  const message = `${say(`scan.${base}`, recognizedFields.join(', '))} ${say(`scan.${hint}`)}`;
  showMessage({ message, type: 'MESSAGE_TYPE_INFO', autoTimeout: readingTime });
}
