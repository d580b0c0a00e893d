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
  let waiting: (() => void) | undefined;
  const cancel = () => {
    clearTimeout(timer);
    waiting = undefined;
  };
  const flush = () => {
    const due = waiting;
    cancel();
    due?.();
  };
  const call = (...values: Values) => {
    cancel();
    waiting = () => work(...values);
    timer = setTimeout(flush, pause);
  };
  return Object.assign(call, { cancel, flush });
}
