import { state, util } from 'vkcore';

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: analysis,
} = util.Constants;

/**
 * Returns the pending changes. Omits texts that are only sent to be analyzed, since the user's change that contains the
 * text is in the queue, too. Also omits new records that the user has deleted since. Undefined until the queue has been
 * read.
 */
export const readPendingChanges = () => {
  const queue = state.store.getState().ptq.transactions?.data;
  const deleted = new Set(queue?.filter(({ type }) => type === deletion).map(({ primaryKey }) => primaryKey));
  return queue?.filter(({ type, primaryKey }) => type !== analysis && !(type === create && deleted.has(primaryKey)));
};
