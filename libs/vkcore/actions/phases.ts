/**
 * Creates the actions of a fetch. Their types begin with `typePrefix`. `stateKeys` are the keys under which the state
 * stores the result.
 */
export function phaseAt<Prefix extends string, Keys extends object>(typePrefix: Prefix, stateKeys: Keys) {
  return {
    loading: (isLoading = true) => ({ type: `${typePrefix}_LOADING` as const, ...stateKeys, isLoading }),
    success: <Data>(data: Data) => ({ type: `${typePrefix}_SUCCESS` as const, ...stateKeys, isLoading: false, data }),
    failure: (error: string) => ({ type: `${typePrefix}_ERROR` as const, ...stateKeys, isLoading: false, error }),
  };
}

/** Like `phaseAt`, for the server's answer. */
export function remotePhaseAt<Prefix extends string, Keys extends object>(typePrefix: Prefix, stateKeys: Keys) {
  const loadingState = { isLoading: false, isRemoteLoading: false };
  return {
    loading: (isRemoteLoading = true) => ({
      type: `${typePrefix}_REMOTE_LOADING` as const,
      ...stateKeys,
      isRemoteLoading,
    }),
    success: <Data>(data: Data) => ({
      type: `${typePrefix}_REMOTE_SUCCESS` as const,
      ...stateKeys,
      ...loadingState,
      data,
    }),
    failure: (error: string) => ({ type: `${typePrefix}_REMOTE_ERROR` as const, ...stateKeys, ...loadingState, error }),
  };
}

export const phasesAt = <Prefix extends string, Keys extends object>(typePrefix: Prefix, stateKeys: Keys) => ({
  local: phaseAt(typePrefix, stateKeys),
  remote: remotePhaseAt(typePrefix, stateKeys),
});
