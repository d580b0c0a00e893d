import { actions, state } from 'vkcore';

/** Sends the writes that the server turned away while it did not know the user. Apart, since the login does not need it. */
export function resumeWrites(): void {
  void state.store.dispatch(actions.processPendingTransactionQ());
}
