import type { Change, FetchStage } from './change.ts';

/**
 * What screens know of a fetch, or of a write, that runs under a key. An `error` means failure. `data` is final when
 * `isRemoteLoading` is false, or absent with `isLoading` false.
 */
export interface SliceEntry<Data> {
  /** The number of the newest request. */
  readonly id?: number | undefined;
  /** The local phase runs, or the only one. */
  readonly isLoading?: boolean;
  /** The server phase runs. Absent when there is none. */
  readonly isRemoteLoading?: boolean;
  readonly data?: Data | undefined;
  /** The server itself has answered the newest request. Where a device finds nothing, it may just never have seen it. */
  readonly isFromServer?: boolean | undefined;
  readonly error?: string | undefined;
  /** Absent where nothing was fetched, but held rows were shown again after a write. */
  readonly stage?: FetchStage | undefined;
}

type Staged = Pick<SliceEntry<unknown>, 'stage'>;

/** Whether somebody has answered the newest request, or failed. Until then, an entry holds what an earlier one brought. */
export const isAnswered = <Entry extends Staged>(entry: Entry | undefined): entry is Entry =>
  entry?.stage !== undefined && entry.stage !== 'asked';

/** Whether nobody will answer the newest request any more. */
export const isSettled = <Entry extends Staged>(entry: Entry | undefined): entry is Entry =>
  entry?.stage === 'final' || entry?.stage === 'failed';

/**
 * What there is to say of the records that were asked for.
 * - waiting: nothing yet.
 * - shown: there are some.
 * - empty: there are none.
 * - failed: they could not be read, and asking again may help.
 * - unknown: only the server could tell, and there is no connection to it.
 */
export type Verdict = 'waiting' | 'shown' | 'empty' | 'failed' | 'unknown';

/** What the store knows of a fetch of records. */
export interface Findings extends Pick<SliceEntry<unknown>, 'stage' | 'isFromServer'> {
  /** `isKeptAnswer`: the device has what the server once answered to the same question. */
  readonly data?: { readonly rows: readonly unknown[]; readonly isKeptAnswer?: boolean | undefined } | undefined;
}

/**
 * The one place that tells "there are none" from "we don't know". A device that never saw the records finds none just as
 * well, so that counts only where nobody could know better. `canTell`: the server can be asked, or only the device can have
 * any.
 */
export function judge({ stage, isFromServer, data }: Findings, canTell: boolean): Verdict {
  if (data?.rows.length) return 'shown';
  if (data?.isKeptAnswer || isFromServer) return 'empty';
  if (!isSettled({ stage })) return 'waiting';
  if (!canTell) return 'unknown';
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

/** What the actions of a fetch set that answers from the device, from the server or from both, one after the other. */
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
 * The request that an action belongs to. Lists, searches and lists of values number theirs as they start. An action that
 * shows held rows again, as after a write, names no number: an old one would keep it from the entry.
 */
export interface OfRequest {
  readonly request?: { readonly id?: number | undefined; readonly objectName?: string } | undefined;
}

/** Keeps the newest request's number in the entry, and ignores what comes late of an older one. */
export const numbered =
  <Entry extends SliceEntry<unknown>, Action>(changeEntry: Change<Entry, Action>) =>
  (held: Entry | undefined, action: Action & OfRequest): Entry => {
    const id = action.request?.id;
    if (id === undefined) return changeEntry(held, action);
    if (held?.id !== undefined && id < held.id) return held;
    const entry = changeEntry(held, action);
    return entry.id === id ? entry : { ...entry, id };
  };
