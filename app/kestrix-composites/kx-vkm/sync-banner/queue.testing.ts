import { state } from 'vkcore';

/** Has the store hold so many changes that wait, and so many that the server refused. */
export function publishQueue(waiting: number, failed = 0): void {
  const data = Array.from({ length: waiting + failed }, (_, seqNo) => ({
    seqNo,
    type: 'update',
    objectType: 'accounts',
    primaryKey: seqNo,
    transactionStatus: seqNo < failed ? ('failed' as const) : ('pending' as const),
  }));
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
}
