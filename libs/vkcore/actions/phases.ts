/**
 * Creates the actions of a fetch. Their types begin with `words`. `place` has the keys under which the state stores the
 * result.
 */
export function phaseAt<Words extends string, Place extends object>(words: Words, place: Place) {
  return {
    loading: (isLoading = true) => ({ type: `${words}_LOADING` as const, ...place, isLoading }),
    success: <Data>(data: Data) => ({ type: `${words}_SUCCESS` as const, ...place, isLoading: false, data }),
    failure: (error: string) => ({ type: `${words}_ERROR` as const, ...place, isLoading: false, error }),
  };
}

/** Like `phaseAt`, for the server's answer. */
export function remotePhaseAt<Words extends string, Place extends object>(words: Words, place: Place) {
  const ended = { isLoading: false, isRemoteLoading: false };
  return {
    loading: (isRemoteLoading = true) => ({ type: `${words}_REMOTE_LOADING` as const, ...place, isRemoteLoading }),
    success: <Data>(data: Data) => ({ type: `${words}_REMOTE_SUCCESS` as const, ...place, ...ended, data }),
    failure: (error: string) => ({ type: `${words}_REMOTE_ERROR` as const, ...place, ...ended, error }),
  };
}

export const phasesAt = <Words extends string, Place extends object>(words: Words, place: Place) => ({
  local: phaseAt(words, place),
  remote: remotePhaseAt(words, place),
});
