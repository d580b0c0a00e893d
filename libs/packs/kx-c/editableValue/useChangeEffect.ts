import { useLayoutEffect, useRef } from 'preact/hooks';

/** Calls the function once, after the first rendering and before the browser paints. */
export function useAfterFirstRender(start: () => void): void {
  useLayoutEffect(start, []);
}

/**
 * Calls `react` when the value has changed since the last rendering, before the browser paints. Reactions run in the
 * order of their hooks, so if two write the same state, the later one wins.
 */
export function useChangeEffect<Value>(
  value: Value,
  react: (previous: Value) => void,
  isSame: (first: Value, second: Value) => boolean = Object.is,
): void {
  const seen = useRef(value);
  useLayoutEffect(() => {
    const { current: previous } = seen;
    seen.current = value;
    if (!isSame(previous, value)) react(previous);
  });
}
