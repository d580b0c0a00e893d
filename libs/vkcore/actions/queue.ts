import type { Row } from '../model/row.ts';
import { PendingTransactionProcessor } from '../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../offline/persistenceManager.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';

/** Sends the pending writes. Callers don't need to wait for it. Never rejects. */
export const processPendingTransactionQ = (): FunctionAction<Promise<void>> => async () => {
  await PendingTransactionProcessor.getInstance().process();
};

/**
 * Sends writes again that the server rejected. PTQ stands for the queue of pending transactions. Never rejects: the
 * queue shows the results.
 */
export const retryPTQTransactions =
  (seqNos: readonly number[]): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const processor = PendingTransactionProcessor.getInstance();
    await Promise.allSettled(seqNos.map((seqNo) => processor.retryPTQEntry(seqNo)));
    void dispatch(processPendingTransactionQ());
  };

/** Keeps another user's values in a conflict, and sends the rest of the write. Never rejects. */
export const discardConflicts =
  (seqNo: number): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    await Promise.allSettled([PendingTransactionProcessor.getInstance().discardConflicts(seqNo)]);
    void dispatch(processPendingTransactionQ());
  };

/** Discards writes. Never rejects: those that can't be discarded stay in the queue. */
export const deletePTQTransactions =
  (seqNos: readonly number[]): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const processor = PendingTransactionProcessor.getInstance();
    try {
      await processor.deletePTQEntries(seqNos);
    } catch {
      // One of them can't be discarded, so try each on its own. One at a time, because discarding a write can discard
      // others too.
      for (const seqNo of seqNos) await Promise.allSettled([processor.deletePTQEntry(seqNo)]);
    }
    // Takes back what the server may have received.
    void dispatch(processPendingTransactionQ());
  };

/**
 * Discards all writes in the queue. Discarding a deletion restores the record's earlier writes, so these are discarded
 * next. Never rejects.
 */
export const deleteAllPTQTransactions = (): FunctionAction<Promise<void>> => async (dispatch) => {
  const manager = await PersistenceManager.getInstance();
  const readNumbers = async () => (await manager.getPendingTransactionQ()).map(({ seqNo }) => seqNo);
  const shown = await readNumbers();
  await dispatch(deletePTQTransactions(shown));
  const restored = (await readNumbers()).filter((seqNo) => seqNo < Math.max(...shown) && !shown.includes(seqNo));
  if (restored.length > 0) await dispatch(deletePTQTransactions(restored));
};

/**
 * Makes screens replace a record with the server's version. `key` is the key under which screens show the record, if it
 * differs from the row's.
 */
export const updatePTQProcessed = (resource: string, row: Row, key: unknown = row.getPrimaryKeyValue()) =>
  ({ type: ActionTypes.PTQ_PROCESSED_UPDATE, resource, key: String(key), row }) as const;
