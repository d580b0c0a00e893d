import { type Dispatch, type StateUpdater, useEffect, useState } from 'preact/hooks';

export interface DisablingOptions {
  readonly isDisabled?: boolean | undefined;
}

/**
 * Something that handlers switch on and off. It reads false while they are disabled, and starts over after that, since
 * nobody heard in the meantime how it ended.
 */
export function useFlag(isDisabled: boolean): readonly [boolean, Dispatch<StateUpdater<boolean>>] {
  const [isSet, set] = useState(false);
  useEffect(() => {
    if (isDisabled) set(false);
  }, [isDisabled]);
  return [isSet && !isDisabled, set];
}
