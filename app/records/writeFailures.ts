import { Runtime, state, util } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { translate } from '../i18n/translate.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

type Outcomes = state.State['row'];
type Outcome = NonNullable<Outcomes[string]>;

/** The one listener for writes that no form waits for. A refusal may come when the user is on another screen. */
class WriteFailures {
  /** The types of record that the followed screens show, by the keys of their writes. */
  readonly #objectNames = new Map<string, string>();
  #before = state.store.getState().row;

  constructor(runtime: Runtime) {
    const end = state.follow(
      ({ row }) => row,
      (outcomes) => this.#read(outcomes),
    );
    runtime.ended.addEventListener('abort', end);
    document.addEventListener(EVENTS.LOGOUT_COMPLETE, () => this.#objectNames.clear(), { signal: runtime.ended });
  }

  follow(stateId: string, objectName: string): void {
    for (const key of [stateId, `${stateId}-commit`]) this.#objectNames.set(key, objectName);
  }

  #read(outcomes: Outcomes): void {
    const before = this.#before;
    this.#before = outcomes;
    for (const [key, outcome] of Object.entries(outcomes)) {
      const isOwn = this.#objectNames.has(key) || key.startsWith('favorite_');
      if (isOwn && outcome && outcome !== before[key] && isFailure(outcome)) this.#tell(key, outcome);
    }
  }

  #tell(key: string, { error, errorCode }: Outcome): void {
    if (key.endsWith('-commit')) logGesture(Constants.CUSTOM_METHOD_ERROR, this.#objectNames.get(key));
    // The assistant tells of its own failures.
    if (errorCode === util.VKCoreErrorCode.BOT_COMMIT_ERROR) return;
    const message = error || translate('errorMessages.SAVE_FAILED');
    showMessage({ message, type: 'MESSAGE_TYPE_ERROR' });
  }
}

/** The conversion of a lead has a banner of its own. */
const isFailure = ({ isLoading, success, methodName }: Outcome) =>
  isLoading === false && !success && methodName !== 'convertLeadToOpty';

/** From now on, until they sign out, the user is told of each write from a screen that fails. */
export const reportWriteFailures = (stateId: string, objectName: string): void =>
  Runtime.current.get(WriteFailures).follow(stateId, objectName);
