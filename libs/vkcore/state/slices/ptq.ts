import type { QueuedState } from '../../constants/queue.ts';
import type { KnownStates } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import type { FieldLabels } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { atKey, inMember, type Keyed, patch } from '../change.ts';
import { phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** A write that is pending until the server has it. */
export interface QueuedWrite {
  readonly seqNo: number;
  readonly type: string;
  readonly objectType: string;
  readonly primaryKey: unknown;
  readonly transactionStatus: QueuedState | '';
  readonly timestamp?: number;
  /** Number of attempts without an answer. */
  readonly tryCount?: number;
  readonly delivery?: string;
  readonly exception?: unknown;
  /** HTTP status with which the server refused the write. Status 412 means that another user has changed the record. */
  readonly refusedStatus?: number | null;
  readonly modifiedPayload?: unknown;
  /** States of the record that the user knew when they made the change. */
  readonly base?: KnownStates;
  /** Contains the values that another user has changed on the server, as `values`. */
  readonly conflictPayload?: unknown;
  /** The record with all its pending changes. */
  readonly row?: Row | null | undefined;
  /** The record's stored values if the company has removed its type, so that it has no row. */
  readonly valuesWithoutType?: RecordValues | null;
  /** Labels of the changed fields, by name. They are still known after the company has removed them. */
  readonly editableFields?: FieldLabels | null;
  /** Numbers of the writes of other records that are canceled with this one, such as the notes of a new call. */
  readonly dependentSeqNos?: readonly number[];
  /** Whether other pending writes refer to this record, which the server doesn't know yet. */
  hasDependentTransactions?(): boolean;
}

/** Status of each record's pending writes, by resource and primary key. `queueStatus` is about the whole queue. */
export interface QueueState {
  readonly queueStatus?: { readonly lastProcessed?: Date | undefined };
  readonly [objectType: string]: Keyed<string> | QueueState['queueStatus'];
}

type Transactions = SliceEntry<readonly QueuedWrite[]>;

export interface PtqState {
  readonly transactions?: Transactions;
  readonly state?: QueueState;
  /** Increases whenever writes leave the queue, because they were sent or the user discarded them. */
  readonly departures?: number;
  /** Records that the last replay sent, by resource and by the key that they had before it. */
  readonly processed?: Keyed<Keyed<{ readonly row: Row }>>;
}

const initial: PtqState = {};
const phases = phasesOf<readonly QueuedWrite[]>();
const updateMember = inMember(initial);
const updateTransactions = <Action>(valuesOf: (action: Action) => Transactions) =>
  updateMember('transactions', patch(valuesOf));

export const ptqReducer = createReducer(initial, {
  PTQ_TRANSACTIONS_LOADING: updateTransactions(phases.loading),
  PTQ_TRANSACTIONS_SUCCESS: updateTransactions(phases.success),
  PTQ_TRANSACTIONS_ERROR: updateTransactions(phases.failure),
  PTQ_STATE_UPDATE: (state, action: { readonly state: QueueState }) => ({ ...state, state: action.state }),
  PTQ_TRANSACTIONS_GONE: updateMember('departures', (departures = 0) => departures + 1),
  PTQ_PROCESSED_UPDATE: updateMember(
    'processed',
    atKey(
      'resource',
      atKey('key', (_previous: { readonly row: Row } | undefined, { row }: { readonly row: Row }) => ({ row })),
    ),
  ),
  PTQ_PROCESSED_RESET: (state) => ({ ...state, processed: {} }),
});
