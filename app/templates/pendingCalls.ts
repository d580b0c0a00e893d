import { type model, state, util } from 'vkcore';
import { isValues } from './record.ts';

const {
  OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD: methodCall,
  OFFLINE_TRANSACTION_STATE_PENDING: pending,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
} = util.Constants;

type Queue = NonNullable<state.State['ptq']['transactions']>['data'];

/** Returns the name of the server method that a queued write calls. Undefined for other writes. */
export const getCalledMethod = ({ type, modifiedPayload }: NonNullable<Queue>[number]): string | undefined =>
  type === methodCall && isValues(modifiedPayload) ? String(modifiedPayload.method) : undefined;

/** Returns the pending calls of server methods, as texts that identify the record and the method. */
const readPendingCalls = (queue: Queue = []): readonly string[] =>
  queue.flatMap((write) => {
    const method = getCalledMethod(write);
    const isPending = write.transactionStatus === pending || write.transactionStatus === inProgress;
    return method && isPending ? `${write.row?.getUniqueKey()} ${method}` : [];
  });

/** Whether the device still has to send a call of this server method for the record. */
export const isCallPending = (row: model.Row, method: string): boolean =>
  readPendingCalls(state.store.getState().ptq.transactions?.data).includes(`${row.getUniqueKey()} ${method}`);

/** Calls the listener when calls of server methods are queued or sent. Returns a function that ends this. */
export const followPendingCalls = (listener: () => void): (() => void) =>
  state.follow(({ ptq }) => readPendingCalls(ptq.transactions?.data).join(), listener);
