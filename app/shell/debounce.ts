export interface Debounced<Values extends readonly unknown[]> {
  (...values: Values): void;
  /** Drops the pending call. */
  cancel(): void;
  /** Makes the pending call immediately, if there is one. */
  flush(): void;
}

/**
 * Delays each call by a pause in milliseconds. Another call in that time replaces it and restarts the pause. With
 * `maxWait`, repeated calls can't delay the first one by more than this time.
 */
export function debounce<Values extends readonly unknown[]>(
  work: (...values: Values) => void,
  pause: number,
  maxWait = Number.POSITIVE_INFINITY,
): Debounced<Values> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pendingCall: (() => void) | undefined;
  let pendingSince = 0;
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
    if (!pendingCall) pendingSince = performance.now();
    cancel();
    pendingCall = () => work(...values);
    timer = setTimeout(flush, Math.min(pause, pendingSince + maxWait - performance.now()));
  };
  return Object.assign(debounced, { cancel, flush });
}
