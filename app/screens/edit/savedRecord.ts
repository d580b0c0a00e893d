import { type model, util } from 'vkcore';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { reportFollowed } from '../../recordActions/suggestions.ts';
import { createdRecord } from '../../records/saving/createdRecord.ts';
import { createdForPicker } from '../../records/saving/createForPicker.ts';
import { createdPartner } from '../../records/saving/returnedRecords.ts';
import { showLoggedToastBanner, showRecordCreationToastBanner } from '../../records/toastBannerHelper.ts';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { setMessageToBot } from '../../templates/suggestions/assistantHandover.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Returns the message after saving a new record that has no page to open. */
function findLoggedText(objectName: string, { ChannelTypeCd }: model.Row['currentValues']) {
  if (objectName === 'conversationMessages') return 'toastBanner.emailLogged';
  if (objectName !== 'wrapUps') return undefined;
  return ChannelTypeCd === Constants.CHANNEL_TEXT_MESSAGE
    ? 'toastBanner.messageLogged'
    : 'toastBanner.interactionLogged';
}

/** A banner can open only records that the server has. */
const isOnServer = async () => util.Utility.isOnline() && !(await util.Utility.isDeferredWriteEnabled());

/** Passes a saved record to the screens that are waiting for one, and tells the user about a new one. */
export async function handOverSaved(
  stateId: string,
  saved: model.Row,
  { objectName, type, childObject, contextParams }: EditParameters,
  isChanged: boolean,
): Promise<void> {
  createdForPicker.put(saved);
  createdPartner.put(saved);
  setMessageToBot(isChanged, saved, stateId);
  if (contextParams?.fromSalesSuggestions) void reportFollowed(stateId, contextParams);
  const isNew = type === Constants.ROUTER_STATE_CREATE && !childObject;
  if (!isNew || objectName === 'callReports') return;
  const loggedText = findLoggedText(objectName, saved.currentValues);
  if (loggedText) return showLoggedToastBanner(loggedText);
  if (!(await isOnServer())) return;
  const key = saved.getPrimaryKeyValue();
  const recordTitle = getParentRecordName(saved);
  createdRecord.put({ objectName, key, recordTitle });
  await showRecordCreationToastBanner(recordTitle, objectName, key);
}
