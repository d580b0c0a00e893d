import { Runtime, state, util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { say } from '../../i18n/saving.ts';
import { EVENTS } from '../../shell/lifeCycleEvents.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import { getFailureText } from './refusedSave.ts';

type Outcomes = state.State['row'];
type Outcome = NonNullable<Outcomes[string]>;
type Queue = NonNullable<state.State['ptq']['transactions']>['data'];

const {
  OFFLINE_TRANSACTION_STATE_PENDING: pending,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
  OFFLINE_TRANSACTION_STATE_FAILED: failed,
} = util.Constants;

const pendingMessageId = 'saveWaits';

/**
 * Informs the user about failed writes that no form waits for. They may be refused, or become pending, after the user
 * has opened another screen.
 */
class WriteFailures {
  /** Record types of the followed screens, by the keys of their writes. */
  readonly #objectNames = new Map<string, string>();
  #previousOutcomes = state.store.getState().row;
  /** Sequence numbers of the pending writes that were already checked, so that the user is informed only once. */
  readonly #checkedWrites = new Set<number>();
  readonly #startTime = Date.now();

  constructor(runtime: Runtime) {
    const unsubscribers = [
      state.follow(
        ({ row }) => row,
        (outcomes) => this.#read(outcomes),
      ),
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        (queue) => this.#readQueue(queue),
      ),
    ];
    for (const end of unsubscribers) runtime.ended.addEventListener('abort', end);
    document.addEventListener(EVENTS.LOGOUT_COMPLETE, () => this.#objectNames.clear(), { signal: runtime.ended });
  }

  follow(stateId: string, objectName: string): void {
    for (const key of [stateId, `${stateId}-commit`]) this.#objectNames.set(key, objectName);
  }

  #read(outcomes: Outcomes): void {
    const previousOutcomes = this.#previousOutcomes;
    this.#previousOutcomes = outcomes;
    for (const [key, outcome] of Object.entries(outcomes)) {
      const isFollowed = this.#objectNames.has(key) || key.startsWith('favorite_');
      if (isFollowed && outcome && outcome !== previousOutcomes[key] && isFailure(outcome)) this.#report(key, outcome);
    }
  }

  /**
   * Offline, the banner shows the pending writes. Online, writes only stay pending while the server doesn't answer to one
   * of them.
   */
  #readQueue(queue: Queue = []): void {
    // The message promises that the changes will sync automatically.
    if (queue.some(({ transactionStatus }) => transactionStatus === failed))
      PageMessages.getInstance().remove(({ messageId }) => messageId === pendingMessageId);
    const isUnanswered = queue.some(
      ({ transactionStatus, exception }) =>
        exception && (transactionStatus === pending || transactionStatus === inProgress),
    );
    const isShownInBanner = util.Utility.isOffline();
    for (const { seqNo, timestamp = 0, transactionStatus } of queue) {
      if (transactionStatus !== pending || this.#checkedWrites.has(seqNo) || !(isUnanswered || isShownInBanner))
        continue;
      this.#checkedWrites.add(seqNo);
      if (timestamp < this.#startTime || isShownInBanner) continue;
      const message = say('errorMessages.SAVE_WAITS');
      showMessage({
        message,
        messageId: pendingMessageId,
        type: 'MESSAGE_TYPE_INFO',
        isToastBanner: true,
        autoTimeout: Constants.BANNER_TIMER,
      });
    }
  }

  #report(key: string, { error, errorCode }: Outcome): void {
    if (key.endsWith('-commit')) logGesture(Constants.CUSTOM_METHOD_ERROR, this.#objectNames.get(key));
    // The assistant reports its own failures.
    if (errorCode === util.VKCoreErrorCode.BOT_COMMIT_ERROR) return;
    const message = error || getFailureText(errorCode);
    showMessage({ message, type: 'MESSAGE_TYPE_ERROR' });
  }
}

/** Ignores conversions of leads, which have their own banner. */
const isFailure = ({ isLoading, success, methodName }: Outcome) =>
  isLoading === false && !success && methodName !== 'convertLeadToOpty';

/** Informs the user about writes that stay pending, whichever screen they come from. */
export const followPendingWrites = (): unknown => Runtime.current.get(WriteFailures);

/** Until the sign-out, informs the user about each write of the screen that fails. */
export const reportWriteFailures = (stateId: string, objectName: string): void =>
  Runtime.current.get(WriteFailures).follow(stateId, objectName);
