import { type Dispatch, type StateUpdater, useEffect, useState } from 'preact/hooks';

export interface DisablingOptions {
  readonly isDisabled?: boolean | undefined;
}

/**
 * State that handlers switch on and off. It's false while the handlers are disabled, and when they are enabled again,
 * since they may have missed the event that switches it off.
 */
export function useFlag(isDisabled: boolean): readonly [boolean, Dispatch<StateUpdater<boolean>>] {
  const [isSet, set] = useState(false);
  useEffect(() => {
    if (isDisabled) set(false);
  }, [isDisabled]);
  return [isSet && !isDisabled, set];
}
