import { state, util } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

type Write = NonNullable<NonNullable<state.State['ptq']['transactions']>['data']>[number];

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: analysis,
} = util.Constants;

/**
 * Returns the pending changes. Omits texts that are only sent to be analyzed, since the user's change that contains the
 * text is in the queue, too. Also omits new records that the user has deleted since, and the notes of a new call, which
 * users save together with the call. Undefined until the queue has been read.
 */
export const readPendingChanges = () => {
  const queue = state.store.getState().ptq.transactions?.data;
  const findKeys = (test: (write: Write) => boolean) =>
    new Set(queue?.filter(test).map(({ primaryKey }) => primaryKey));
  const deleted = findKeys(({ type }) => type === deletion);
  const calls = findKeys(({ type, objectType }) => type === create && objectType === 'interactions');
  const isOmitted = ({ type, objectType, primaryKey, transactionStatus, modifiedPayload }: Write) =>
    type === analysis ||
    (type === create && deleted.has(primaryKey)) ||
    (type === create &&
      objectType === 'wrapUps' &&
      !Constants.PTQTXN_REFUSED.includes(transactionStatus) &&
      calls.has(Object(modifiedPayload).InteractionId?.value));
  return queue?.filter((write) => !isOmitted(write));
};

/**
 * Calls the listener when pending changes were added. The queue is read again a moment after each save, when the next
 * screen may already show its records. Online, ignores changes that have left the queue, because screens then read their
 * records again, and would show old values until then. Returns a function that stops listening.
 */
export function followPendingChanges(listener: () => void): () => void {
  const readNumbers = () => new Set(state.store.getState().ptq.transactions?.data?.map(({ seqNo }) => seqNo));
  let earlier = readNumbers();
  return state.follow(
    ({ ptq }) => ptq.transactions?.data,
    () => {
      const current = readNumbers();
      const hasLost = [...earlier].some((seqNo) => !current.has(seqNo));
      earlier = current;
      if (hasLost ? util.Utility.isOffline() : current.size > 0) listener();
    },
  );
}
