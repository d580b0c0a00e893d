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

/** Messages after saving new records that have no page to open. */
const loggedTexts = {
  wrapUps: 'toastBanner.interactionLogged',
  conversationMessages: 'toastBanner.emailLogged',
} as const;

const hasLoggedText = (objectName: string): objectName is keyof typeof loggedTexts =>
  Object.hasOwn(loggedTexts, objectName);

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
  if (contextParams?.fromSalesSuggestions) reportFollowed(stateId, contextParams);
  const isNew = type === Constants.ROUTER_STATE_CREATE && !childObject;
  if (!isNew || objectName === 'callReports') return;
  if (hasLoggedText(objectName)) return showLoggedToastBanner(loggedTexts[objectName]);
  if (!(await isOnServer())) return;
  const key = saved.getPrimaryKeyValue();
  const recordTitle = getParentRecordName(saved);
  createdRecord.put({ objectName, key, recordTitle });
  await showRecordCreationToastBanner(recordTitle, objectName, key);
}
