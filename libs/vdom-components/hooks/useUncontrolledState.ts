import { useCallback, useRef, useState } from 'preact/hooks';
import { useLatest } from './useLatest.ts';

/**
 * State that belongs to the component: later changes of `initial` have no effect. `onChange` gets each value that
 * differs from the last one reported, and the other arguments of the setter.
 */
export function useUncontrolledState<Value, Details extends readonly unknown[] = []>(
  initial: Value,
  onChange?: (value: Value, ...details: Details) => void,
): readonly [Value, (value: Value, ...details: Details) => void] {
  const [state, setState] = useState({ value: initial });
  const reported = useRef(initial);
  const latest = useLatest(onChange);
  const set = useCallback(
    (value: Value, ...details: Details) => {
      // Wrapped in an object, since the state setter would call a value that is a function.
      setState((old) => (Object.is(old.value, value) ? old : { value }));
      if (Object.is(reported.current, value)) return;
      reported.current = value;
      latest.current?.(value, ...details);
    },
    [latest],
  );
  return [state.value, set];
}
