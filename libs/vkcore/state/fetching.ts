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
  readonly stage?: FetchStage;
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
 * gives held rows again, as after a write, names no number: an old one would keep it from the entry.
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
