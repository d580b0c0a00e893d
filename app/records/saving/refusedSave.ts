import { util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { say } from '../../i18n/saving.ts';
import { getCurrentRow, reopenScreen } from '../../navigation/actionHandler.ts';
import { VkRouter } from '../../shell/router.ts';

/** What to say of a change that was not saved for no reason that the server gave. Most can wait on the phone for a line. */
export const getFailureText = (): string =>
  say(util.Utility.isOnline() ? 'errorMessages.SAVE_FAILED' : 'errorMessages.SAVE_NEEDS_CONNECTION');

/** Leads back to the screen that is shown when this is made, with the record that it was opened for. */
export class WayBack {
  readonly visit = VkRouter.getInstance().getCurrentVisit();
  readonly row = getCurrentRow();

  /** Undefined as long as the user is still there. */
  get reopen(): (() => void) | undefined {
    const { visit, row } = this;
    if (!visit || VkRouter.getInstance().getCurrentVisit() === visit) return undefined;
    return () => reopenScreen(visit, row);
  }
}

export interface Refusal {
  /** Of the message. A later refusal of the same takes its place. */
  readonly id: string;
  readonly message: string;
  /** Leads back to what was to be saved, when the user has left it. */
  readonly reopen?: (() => void) | undefined;
  /** Called when the user doesn't want to go back there. */
  readonly forget?: (() => void) | undefined;
}

/**
 * Says that something was not saved. When the user has left the screen meanwhile, the message offers to open it again, and
 * stays until they have taken the offer or closed it.
 */
export function showRefusal({ id, message, reopen, forget }: Refusal): void {
  if (!reopen) {
    showMessage({ message, type: 'MESSAGE_TYPE_ERROR' });
    return;
  }
  const messages = PageMessages.getInstance();
  let isOffered = false;
  const stopFollowing = messages.shown.subscribe((shown) => {
    const isShown = shown.some(({ messageId }) => messageId === id);
    if (isOffered && !isShown) {
      stopFollowing();
      forget?.();
    }
    isOffered = isShown;
  });
  const callback = () => {
    stopFollowing();
    messages.remove(({ messageId }) => messageId === id);
    reopen();
  };
  const buttonLabel = say('unsaved.REOPEN');
  showMessage({ message, type: 'MESSAGE_TYPE_ERROR', messageId: id, isToastBanner: true, buttonLabel, callback });
}
