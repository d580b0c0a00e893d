import { useLayoutEffect, useRef } from 'preact/hooks';

/** Does something once, after the first rendering and before the user sees it. */
export function useStart(start: () => void): void {
  useLayoutEffect(start, []);
}

/**
 * Reacts to another value than at the last rendering, before the user sees it. Reactions go in the order of their hooks,
 * so where two write the same state the later one decides.
 */
export function useReaction<Value>(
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
