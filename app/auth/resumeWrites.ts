import { actions, state } from 'vkcore';
import { refetchAfterSignIn } from '../shell/followNetwork.ts';

/**
 * Sends the writes that the server rejected while the user wasn't signed in, and fetches the data of the current screen
 * again. This is a separate module because the login doesn't need it.
 */
export function resumeWrites(): void {
  void state.store.dispatch(actions.processPendingTransactionQ());
  refetchAfterSignIn();
}
