import { state, util } from 'vkcore';

const { OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: analysis } = util.Constants;

/**
 * Returns the pending changes. Omits texts that are only sent to be analyzed, since the user's change that contains the
 * text is in the queue, too. Undefined until the queue has been read.
 */
export const readPendingChanges = () =>
  state.store.getState().ptq.transactions?.data?.filter(({ type }) => type !== analysis);
