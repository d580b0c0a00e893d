import { type model, Runtime, state, util } from 'vkcore';
import { askToDiscard } from '../../dialogs/askToDiscard.ts';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { say } from '../../i18n/saving.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { getCurrentRow, reopenScreen } from '../../navigation/actionHandler.ts';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { VkRouter } from '../../shell/router.ts';

export type FailureKey = KeyOf<typeof say>;

/** Messages for errors that an immediate retry can't fix, by error code. */
const permanentFailures = new Map<string | undefined, FailureKey>([
  [util.VKCoreErrorCode.NOT_FOUND, 'errorMessages.RECORD_GONE'],
  [util.VKCoreErrorCode.NETWORK_UNAVAILABLE, 'errorMessages.SAVE_NEEDS_CONNECTION'],
]);

/** Offline, most changes are queued, so a change that fails needs a connection. */
const getUsualFailure = (): FailureKey =>
  util.Utility.isOnline() ? 'errorMessages.SAVE_FAILED' : 'errorMessages.SAVE_NEEDS_CONNECTION';

/** Returns the message for an unsaved change if the server gave no reason. */
export const getFailureText = (errorCode?: string, otherwise = getUsualFailure()): string =>
  say(permanentFailures.get(errorCode) ?? otherwise);

/** Returns the message for a note or attachment that wasn't saved. `label` is the label of its type. */
export const getItemFailureText = (errorCode: string | undefined, label: string): string =>
  errorCode === util.VKCoreErrorCode.FORBIDDEN
    ? say('errorMessages.NO_CREATE_ACCESS', label)
    : getFailureText(errorCode);

/** Remembers the current screen, and the record for which it was opened, to lead the user back to them. */
export class WayBack {
  readonly visit = VkRouter.getInstance().getCurrentVisit();
  readonly row = getCurrentRow();

  /** Undefined while the user is still there. */
  get reopen(): (() => void) | undefined {
    const { visit, row } = this;
    if (!visit || VkRouter.getInstance().getCurrentVisit() === visit) return undefined;
    return () => reopenScreen(visit, row);
  }
}

export interface Refusal {
  /** ID of the message. A later refusal with the same ID replaces it. */
  readonly id: string;
  readonly message: string;
  /** Leads back to the unsaved data, if the user has left it. */
  readonly reopen?: (() => void) | undefined;
  /** Record that the message is about. Named if the user has left it, since they may be editing another one. */
  readonly row?: model.Row | undefined;
  /** Called if the user discards the unsaved data. */
  readonly onDismiss?: (() => void) | undefined;
}

/**
 * Shows that something wasn't saved. If the user has left the screen in the meantime, the message offers to reopen it,
 * and stays until they accept or discard the unsaved data.
 */
export function showRefusal({ id, message: reason, reopen, row, onDismiss }: Refusal): void {
  if (!reopen) {
    showMessage({ message: reason, type: 'MESSAGE_TYPE_ERROR' });
    return;
  }
  const record = getParentRecordName(row);
  const message = record ? say('unsaved.OF_RECORD', record, reason) : reason;
  const messages = PageMessages.getInstance();
  let wasShown = false;
  const stopFollowing = messages.shown.subscribe((shown) => {
    const isShown = shown.some(({ messageId }) => messageId === id);
    if (wasShown && !isShown) {
      stopFollowing();
      onDismiss?.();
    }
    wasShown = isShown;
  });
  const callback = () => {
    stopFollowing();
    messages.remove(({ messageId }) => messageId === id);
    reopen();
  };
  const onClose = () => {
    stopFollowing();
    askToDiscard(Runtime.current, () => onDismiss?.(), reopen);
  };
  const buttonLabel = say('unsaved.REOPEN');
  showMessage({
    message,
    type: 'MESSAGE_TYPE_ERROR',
    messageId: id,
    isToastBanner: true,
    buttonLabel,
    callback,
    onClose,
  });
  // The screens may still show the record as saved.
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_GONE' });
}
