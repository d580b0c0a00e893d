/*
 * Tracks received notifications and the list of pending ones. A received notification goes to the
 * foreground or the background member, depending on where the app was, and clearing it empties the
 * same member. Fetching and deleting pending notifications share `isLoading`, `data` and `error`,
 * so the latest answer of either decides what these hold.
 */
import { change } from '../change.ts';
import type { Failure, Loading } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Push notifications: the latest one, and those that haven't been shown yet. */
export interface PushNotificationState {
  readonly isLoading?: boolean;
  readonly data?: readonly unknown[];
  readonly error?: string | undefined;
  /** Arrived while the app was in the foreground. */
  readonly foregroundNotification?: { readonly newIncoming: boolean; readonly data?: unknown };
  readonly backgroundNotification?: { readonly data?: unknown };
  /**
   * Set when a deletion has succeeded, not when it starts, and reset by
   * DELETE_PENDING_NOTIFICATION_FINISHED. In between, `data` has the sequence numbers that were
   * deleted.
   */
  readonly deletedNotification?: { readonly isDeleting: boolean; readonly data: readonly number[] };
}

type State = PushNotificationState;

interface NotificationAction {
  readonly isForeground: boolean;
}

const initial: State = {};

const loading = (state: State, { isLoading }: Loading): State => change(state, { isLoading });
/**
 * Ends loading itself, as the error action needn't carry `isLoading`.
 */
const failure = (state: State, { error }: Failure): State => change(state, { isLoading: false, error });

export const pushNotificationReducer = createReducer(initial, {
  NOTIFICATION_RECEIVED: (state, { isForeground, data }: NotificationAction & { readonly data: unknown }) =>
    isForeground
      ? { ...state, foregroundNotification: { newIncoming: true, data } }
      : { ...state, backgroundNotification: { data } },
  // `isForeground` must be the same as on receipt, or the other member is cleared. In the
  // foreground, `newIncoming` stays as `false` and the content is dropped.
  NOTIFICATION_CLEARED: (state, { isForeground }: NotificationAction) =>
    isForeground
      ? { ...state, foregroundNotification: { newIncoming: false } }
      : { ...state, backgroundNotification: {} },

  FETCH_PENDING_NOTIFICATION_LOADING: loading,
  FETCH_PENDING_NOTIFICATION_SUCCESS: (
    state,
    { isLoading, data }: Loading & { readonly data: readonly unknown[] },
  ) => ({
    ...state,
    isLoading,
    data,
    error: undefined,
  }),
  FETCH_PENDING_NOTIFICATION_ERROR: failure,

  DELETE_PENDING_NOTIFICATION_LOADING: loading,
  // `data` replaces the list of pending notifications, while the deleted numbers are kept apart
  // from it.
  DELETE_PENDING_NOTIFICATION_SUCCESS: (
    state,
    action: { readonly deleted_seq_numbers: readonly number[]; readonly data: readonly unknown[] },
  ) => ({
    ...state,
    isLoading: false,
    data: action.data,
    error: undefined,
    deletedNotification: { isDeleting: true, data: action.deleted_seq_numbers },
  }),
  DELETE_PENDING_NOTIFICATION_ERROR: failure,
  DELETE_PENDING_NOTIFICATION_FINISHED: (state) => ({
    ...state,
    deletedNotification: { isDeleting: false, data: [] },
  }),
});
