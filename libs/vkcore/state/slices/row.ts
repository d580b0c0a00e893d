import type { Row } from '../../model/row.ts';
import { byKey, inMember, type Keyed, patch } from '../change.ts';
import type { Failure, Loading, SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

interface WriteOutcome {
  readonly data?: Row | undefined;
  /** Index of a new child item in its collection. */
  readonly childIndex?: number | undefined;
  /** The server method that was called, and the record it was called for. */
  readonly methodName?: string | undefined;
  readonly row?: Row | undefined;
  /** Whether the call of a server method is still in the queue. */
  readonly isPending?: boolean | undefined;
}

/** Result of a write, or of creating a new record. */
export interface RowEntry extends SliceEntry<Row>, WriteOutcome {
  readonly success?: boolean;
  /** A `VKCoreErrorCode`. Screens use it to recognize failures that they don't report themselves. */
  readonly errorCode?: string | undefined;
}

const initial: Keyed<RowEntry> = {};
const updateEntry = byKey<RowEntry>();

const loading = updateEntry(({ isLoading }: Loading) => ({ isLoading }));

const success = updateEntry(({ data, childIndex, methodName, row, isPending }: WriteOutcome) => ({
  isLoading: false,
  success: true,
  data,
  childIndex,
  methodName,
  row,
  isPending,
  error: undefined,
  errorCode: undefined,
}));

const failure = updateEntry(
  ({ error, errorCode, methodName }: Failure & Pick<RowEntry, 'errorCode' | 'methodName'>) => ({
    isLoading: false,
    success: false,
    error,
    errorCode,
    methodName,
  }),
);

/** Shared files can be attached to several records at once, so their status isn't stored under a screen's key. */
const updateSharedFiles = <Action>(valuesOf: (action: Action) => RowEntry) =>
  inMember(initial)('attachments', patch(valuesOf));

export const rowReducer = createReducer(initial, {
  COMMIT_LOADING: loading,
  COMMIT_SUCCESS: success,
  COMMIT_ERROR: failure,
  ROW_LOADING: loading,
  ROW_SUCCESS: success,
  ROW_ERROR: failure,
  TOGGLE_FAVORITE_LOADING: loading,
  TOGGLE_FAVORITE_SUCCESS: success,
  TOGGLE_FAVORITE_ERROR: failure,
  CUSTOM_METHOD_LOADING: loading,
  CUSTOM_METHOD_SUCCESS: success,
  CUSTOM_METHOD_ERROR: failure,
  ATTACHMENT_COMMIT_LOADING: updateSharedFiles(({ isLoading }: Loading) => ({ isLoading })),
  ATTACHMENT_COMMIT_SUCCESS: updateSharedFiles(() => ({ isLoading: false, success: true, error: undefined })),
  ATTACHMENT_COMMIT_ERROR: updateSharedFiles(({ error }: Failure) => ({ isLoading: false, success: false, error })),
  ATTACHMENT_COMMIT_RESET: ({ attachments: _removed, ...otherEntries }) => otherEntries,
});
