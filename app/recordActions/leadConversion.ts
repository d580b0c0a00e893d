import { type model, util } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/dialogs.ts';
import { commitPathSubscription } from '../records/toastBannerHelper.ts';

/** Milliseconds until the message about the progress disappears. */
const progressBannerTime = 5000;

/**
 * Informs the user about the progress and the result of converting a lead to an opportunity. If the conversion is
 * queued, the queue reports its result.
 */
export async function followLeadConversion(stateId: string, lead: model.Row): Promise<void> {
  const isOnline = util.Utility.isOnline();
  if (isOnline && !(await util.Utility.isDeferredWriteEnabled())) {
    commitPathSubscription(`row.${stateId}-commit`, String(lead.get('Name') ?? ''));
  }
  if (!(await util.Utility.isToastBannerFeatureActive())) return;
  showMessage({
    message: say(isOnline ? 'toastBanner.leadConversionProgressMessage' : 'toastBanner.leadConversionPending'),
    messageId: `convertLeadInProgress${lead.get('LeadId')}`,
    type: 'MESSAGE_TYPE_NONE',
    isToastBanner: true,
    autoTimeout: progressBannerTime,
  });
}
