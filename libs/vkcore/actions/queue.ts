import type { Row } from '../model/row.ts';
import { PendingTransactionProcessor } from '../offline/overlay/pendingTransactionProcessor.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';

/** Sends the writes that wait. Nobody waits for that, and it never rejects. */
export const processPendingTransactionQ = (): FunctionAction<Promise<void>> => async () => {
  await PendingTransactionProcessor.getInstance().process();
};

/** Sends writes once more that the server rejected. Never rejects: the queue shows what became of them. */
export const retryPTQTransactions =
  (seqNos: readonly number[]): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const processor = PendingTransactionProcessor.getInstance();
    await Promise.allSettled(seqNos.map((seqNo) => processor.retryPTQEntry(seqNo)));
    void dispatch(processPendingTransactionQ());
  };

/** Takes writes back that the server does not have yet. Never rejects: those that could not be taken back still wait. */
export const deletePTQTransactions =
  (seqNos: readonly number[]): FunctionAction<Promise<void>> =>
  async () => {
    const processor = PendingTransactionProcessor.getInstance();
    try {
      await processor.deletePTQEntries(seqNos);
    } catch {
      // One that must stay keeps none of the others. Each alone, since taking a write back takes others with it.
      for (const seqNo of seqNos) await Promise.allSettled([processor.deletePTQEntry(seqNo)]);
    }
  };

/** Lets the screens exchange a record for what the server has made of it. They know it by `key`, if not by its own. */
export const updatePTQProcessed = (resource: string, row: Row, key: unknown = row.getPrimaryKeyValue()) =>
  ({ type: ActionTypes.PTQ_PROCESSED_UPDATE, resource, key: String(key), row }) as const;
