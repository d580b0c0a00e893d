export interface Debounced<Values extends readonly unknown[]> {
  (...values: Values): void;
  /** Drops the call that waits. */
  cancel(): void;
}

/** Of calls that follow each other within the pause, in milliseconds, only the last one counts, once the pause is over. */
export function debounce<Values extends readonly unknown[]>(
  work: (...values: Values) => void,
  pause: number,
): Debounced<Values> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => clearTimeout(timer);
  const call = (...values: Values) => {
    cancel();
    timer = setTimeout(() => work(...values), pause);
  };
  return Object.assign(call, { cancel });
}
