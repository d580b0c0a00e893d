export interface Debounced<Values extends readonly unknown[]> {
  (...values: Values): void;
  /** Drops the call that waits. */
  cancel(): void;
  /** Makes the call now that waits, if there is one. */
  flush(): void;
}

/** Of calls that follow each other within the pause, in milliseconds, only the last one counts, once the pause is over. */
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
