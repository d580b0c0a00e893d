import { actions, state } from 'vkcore';
import { refetchAfterSignIn } from '../shell/followNetwork.ts';

/**
 * Sends the writes that the server turned away while it did not know the user, and reads again what the screen shows. Apart,
 * since the login does not need it.
 */
export function resumeWrites(): void {
  void state.store.dispatch(actions.processPendingTransactionQ());
  refetchAfterSignIn();
}
