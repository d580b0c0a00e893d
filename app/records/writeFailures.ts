import { Translations } from 'kxs/kxtranslation';
import { state, util } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { type State, subscribeToPath } from '../shell/storePaths.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

type Outcome = NonNullable<State['row'][string]>;

/** Tells the user of each write from a screen's cards that fails. Gives what ends that. */
export function reportWriteFailures(stateId: string, objectName: string): () => void {
  const commitKey = `${stateId}-commit`;
  const isOwn = (key: string) => key === stateId || key === commitKey || key.startsWith(`favorite_${objectName}_`);
  let before = state.store.getState().row;
  return subscribeToPath('row', ({ row }) => {
    const changed = Object.entries(row).filter(([key, outcome]) => isOwn(key) && outcome !== before[key]);
    before = row;
    for (const [key, outcome] of changed) {
      if (!outcome || !isFailure(outcome)) continue;
      if (key === commitKey) logGesture(Constants.CUSTOM_METHOD_ERROR, objectName);
      // The assistant tells of its own failures.
      if (outcome.errorCode === util.VKCoreErrorCode.BOT_COMMIT_ERROR) continue;
      const message = outcome.error || Translations.getTranslatedString('errorMessages.SAVE_FAILED');
      showMessage({ message, type: 'MESSAGE_TYPE_ERROR' });
    }
  });
}

/** The conversion of a lead has a banner of its own. */
const isFailure = ({ isLoading, success, methodName }: Outcome) =>
  isLoading === false && !success && methodName !== 'convertLeadToOpty';
