export interface Debounced<Values extends readonly unknown[]> {
  (...values: Values): void;
  /** Drops the pending call. */
  cancel(): void;
  /** Makes the pending call immediately, if there is one. */
  flush(): void;
}

/** Delays each call by a pause in milliseconds. Another call in that time replaces it and restarts the pause. */
export function debounce<Values extends readonly unknown[]>(
  work: (...values: Values) => void,
  pause: number,
): Debounced<Values> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pendingCall: (() => void) | undefined;
  const cancel = () => {
    clearTimeout(timer);
    pendingCall = undefined;
  };
  const flush = () => {
    const call = pendingCall;
    cancel();
    call?.();
  };
  const debounced = (...values: Values) => {
    cancel();
    pendingCall = () => work(...values);
    timer = setTimeout(flush, pause);
  };
  return Object.assign(debounced, { cancel, flush });
}
