import { state } from 'vkcore';

/** Puts a queue with this many pending and refused changes into the store. */
export function publishQueue(pending: number, failed = 0): void {
  const data = Array.from({ length: pending + failed }, (_, seqNo) => ({
    seqNo,
    type: 'update',
    objectType: 'accounts',
    primaryKey: seqNo,
    transactionStatus: seqNo < failed ? ('failed' as const) : ('pending' as const),
  }));
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
}
