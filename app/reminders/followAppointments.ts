import { state, util } from 'vkcore';
import { debounce } from '../shell/debounce.ts';

type Outcomes = state.State['row'];
type Queue = NonNullable<state.State['ptq']['transactions']>['data'];

const objectName = 'appointments';
const { OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = util.Constants;

/** Delay in milliseconds before the listener is called, so that several changes in a row call it only once. */
const pause = 500;

const hasWritten = (outcomes: Outcomes, previousOutcomes: Outcomes): boolean =>
  Object.entries(outcomes).some(([key, outcome]) => {
    if (!outcome?.success || outcome.isLoading || outcome === previousOutcomes[key]) return false;
    // The store also contains new records that are still being edited.
    return outcome.data?._getResourceName() === objectName && !outcome.data.isNewRow();
  });

const findPendingWrites = (queue: Queue = []) => queue.filter(({ objectType }) => objectType === objectName);

/** Returns the keys of the appointments whose deletion hasn't been synced yet. */
export function findDeletedAppointments(): ReadonlySet<string> {
  const writes = findPendingWrites(state.store.getState().ptq.transactions?.data);
  return new Set(writes.flatMap(({ type, primaryKey }) => (type === deletion ? [String(primaryKey)] : [])));
}

/**
 * Calls the listener when an appointment was saved or deleted, and when such a change was synced or discarded. Returns a
 * function that stops listening.
 */
export function followAppointments(listener: () => void): () => void {
  const notify = debounce(listener, pause);
  let previousOutcomes = state.store.getState().row;
  const unsubscribers = [
    state.follow(
      ({ row }) => row,
      (outcomes) => {
        if (hasWritten(outcomes, previousOutcomes)) notify();
        previousOutcomes = outcomes;
      },
    ),
    state.follow(
      ({ ptq }) =>
        findPendingWrites(ptq.transactions?.data)
          .map(({ seqNo }) => seqNo)
          .join(),
      () => notify(),
    ),
  ];
  return () => {
    for (const end of unsubscribers) end();
    notify.cancel();
  };
}
