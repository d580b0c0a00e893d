import type { Change, FetchStage } from './change.ts';

/**
 * Status and result of a fetch or a write, as screens read it. An `error` means that it failed. For fetches, `stage`
 * tells whether `data` is final. Writes and lists of values have no `stage`: they end when `isLoading` becomes false.
 */
export interface SliceEntry<Data> {
  /** Number of the newest request. */
  readonly id?: number | undefined;
  /** True while the device is being read, or the server if that is the only source. */
  readonly isLoading?: boolean;
  /** True while the server is being asked. Undefined if it isn't asked. */
  readonly isRemoteLoading?: boolean;
  readonly data?: Data | undefined;
  /**
   * True if the server has answered the newest request. An empty answer from the device may only mean that it never
   * stored the records.
   */
  readonly isFromServer?: boolean | undefined;
  readonly error?: string | undefined;
  /**
   * Progress of the fetch. Undefined if there was none, for example if a write has only updated rows that were already
   * there.
   */
  readonly stage?: FetchStage | undefined;
}

type Staged = Pick<SliceEntry<unknown>, 'stage'>;

/** Whether the newest request has an answer or has failed. Until then, the entry shows the result of an earlier one. */
export const isAnswered = <Entry extends Staged>(entry: Entry | undefined): entry is Entry =>
  entry?.stage !== undefined && entry.stage !== 'asked';

/** Whether no more answers to the newest request can come. */
export const isSettled = <Entry extends Staged>(entry: Entry | undefined): entry is Entry =>
  entry?.stage === 'final' || entry?.stage === 'failed';

/**
 * Result of a fetch, as a screen should present it.
 * - waiting: no result yet.
 * - shown: there are records.
 * - empty: there are no records.
 * - failed: the records couldn't be read. Trying again may help.
 * - unknown: only the server could know, and there is no connection.
 */
export type Verdict = 'waiting' | 'shown' | 'empty' | 'failed' | 'unknown';

/** The properties of a fetch that `getVerdict` needs. */
export interface Findings extends Pick<SliceEntry<unknown>, 'stage' | 'isFromServer'> {
  /** `isCachedAnswer`: the device has a stored server answer to the same request. */
  readonly data?: { readonly rows: readonly unknown[]; readonly isCachedAnswer?: boolean | undefined } | undefined;
}

/**
 * The only place that distinguishes "there are no records" from "we don't know". A device that never stored the records
 * also finds none, so its empty answer doesn't count if the server may know more. `canBeKnown` is true if the server
 * can be asked, or if only the device can have such records.
 */
export function getVerdict({ stage, isFromServer, data }: Findings, canBeKnown: boolean): Verdict {
  if (data?.rows.length) return 'shown';
  if (data?.isCachedAnswer || isFromServer) return 'empty';
  if (!isSettled({ stage })) return 'waiting';
  if (!canBeKnown) return 'unknown';
  return stage === 'failed' ? 'failed' : 'empty';
}

export interface Loading {
  readonly isLoading: boolean;
}

export interface RemoteLoading {
  readonly isRemoteLoading: boolean;
}

export interface Answer<Data> {
  readonly data: Data;
}

export interface Failure {
  readonly error: string;
}

/**
 * Creates functions that return an entry's new values for each action of a fetch. The device, the server or both can
 * answer the fetch.
 */
export function phasesOf<Data>() {
  return {
    loading: ({ isLoading }: Loading) => ({ isLoading, isFromServer: undefined }),
    success: ({ data }: Answer<Data>) => ({ isLoading: false, data, error: undefined }),
    failure: ({ error }: Failure) => ({ isLoading: false, error }),
    failureWithoutData: ({ error }: Failure) => ({ isLoading: false, data: undefined, error }),

    remoteLoading: ({ isRemoteLoading }: RemoteLoading) => ({ isRemoteLoading }),
    remoteSuccess: ({ isLoading, isRemoteLoading, data }: Loading & RemoteLoading & Answer<Data>) => ({
      isLoading,
      isRemoteLoading,
      data,
      isFromServer: true,
      error: undefined,
    }),
    remoteFailure: ({ isLoading, isRemoteLoading, error }: Loading & RemoteLoading & Failure) => ({
      isLoading,
      isRemoteLoading,
      error,
    }),
  };
}

/**
 * The request that an action belongs to. Lists, searches and lists of values number their requests. An action that only
 * updates rows already in the state, for example after a write, must not have a number: entries ignore actions with the
 * number of an older request.
 */
export interface OfRequest {
  readonly request?: { readonly id?: number | undefined; readonly objectName?: string } | undefined;
}

/** Stores the newest request's number in the entry, and ignores late answers to older requests. */
export const ignoreOutdated =
  <Entry extends SliceEntry<unknown>, Action>(changeEntry: Change<Entry, Action>) =>
  (current: Entry | undefined, action: Action & OfRequest): Entry => {
    const id = action.request?.id;
    if (id === undefined) return changeEntry(current, action);
    if (current?.id !== undefined && id < current.id) return current;
    const entry = changeEntry(current, action);
    return entry.id === id ? entry : { ...entry, id };
  };
