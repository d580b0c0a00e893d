import { actions, offline, state, util } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { resetApp } from '../../auth/resetApp.ts';

/** Brings the server what it can get now. The rest is lost, as the user was told. */
async function emptyQueue(): Promise<void> {
  await state.store.dispatch(actions.processPendingTransactionQ());
  const waiting = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  await state.store.dispatch(actions.deletePTQTransactions(waiting.map(({ seqNo }) => seqNo)));
}

/** The phone forgets the user with all that is theirs, and the login begins as if the app were new. */
export async function forgetUser(): Promise<void> {
  await emptyQueue();
  if (util.Utility.isOnDevice()) await util.Utility.syncAndFlushAll();
  await resetApp([]);
  await (await offline.PersistenceManager.getInstance()).discardParkedWrites();
  // It logs its failures, and leads to the login all the same.
  await LoginService.getInstance()
    .logout(true)
    .catch(() => {});
}
