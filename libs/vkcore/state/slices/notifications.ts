/*
 * Holds the list of notifications as a single set of rows with one error, shared by four kinds of
 * fetch: first or further page, local or remote. `phase` creates the handlers for each kind, and
 * these differ only in the loading flag that they write and in whether they replace or merge the
 * rows.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { change } from '../change.ts';
import type { Answer, Failure, Loading } from '../fetching.ts';
import { mergePage } from '../mergePage.ts';
import { createReducer } from '../reducer.ts';

/**
 * One flag for each kind of fetch, so a local fetch that ends doesn't hide a remote one that is
 * still running.
 */
interface Flags {
  readonly isLoading?: boolean;
  readonly isRemoteLoading?: boolean;
  readonly isNextLoading?: boolean;
  readonly isNextRemoteLoading?: boolean;
}

export interface NotificationsState extends Flags {
  readonly data?: CollectionOfRows | undefined;
  readonly error?: string | undefined;
}

type State = NotificationsState;

const initial: State = {};

/**
 * Creates the handlers for one phase of a fetch. `flag` is its loading flag. The first page replaces the rows, further
 * pages are merged into them.
 */
function phase(flag: keyof Flags, isNext = false) {
  // The flags take their value from the action's `isLoading`, under the name in `flag`. Rows and
  // error exclude each other after an answer: a success clears the error, a failure clears the
  // rows.
  return {
    loading: (state: State, { isLoading }: Loading): State => change(state, { [flag]: isLoading }),
    success: (state: State, { isLoading, data }: Loading & Answer<CollectionOfRows>): State => ({
      ...state,
      [flag]: isLoading,
      data: isNext ? mergePage(state.data, data) : data,
      error: undefined,
    }),
    failure: (state: State, { isLoading, error }: Loading & Failure): State => ({
      ...state,
      [flag]: isLoading,
      data: undefined,
      error,
    }),
  };
}

const local = phase('isLoading');
const remote = phase('isRemoteLoading');
/**
 * `true` makes a success merge its page into the current rows.
 */
const nextLocal = phase('isNextLoading', true);
const nextRemote = phase('isNextRemoteLoading', true);

export const notificationsReducer = createReducer(initial, {
  FETCH_NOTIFICATIONS_LOADING: local.loading,
  FETCH_NOTIFICATIONS_SUCCESS: local.success,
  FETCH_NOTIFICATIONS_ERROR: local.failure,
  FETCH_NOTIFICATIONS_REMOTE_LOADING: remote.loading,
  FETCH_NOTIFICATIONS_REMOTE_SUCCESS: remote.success,
  FETCH_NOTIFICATIONS_REMOTE_ERROR: remote.failure,
  FETCH_NEXT_NOTIFICATIONS_LOADING: nextLocal.loading,
  FETCH_NEXT_NOTIFICATIONS_SUCCESS: nextLocal.success,
  FETCH_NEXT_NOTIFICATIONS_ERROR: nextLocal.failure,
  FETCH_NEXT_NOTIFICATIONS_REMOTE_LOADING: nextRemote.loading,
  FETCH_NEXT_NOTIFICATIONS_REMOTE_SUCCESS: nextRemote.success,
  FETCH_NEXT_NOTIFICATIONS_REMOTE_ERROR: nextRemote.failure,
});
