/*
 * Keeps a boolean with operations that stay the same across renderings; `toggle` works from the
 * latest state, so two calls in a row cancel out.
 */
import { useMemo, useState } from 'preact/hooks';

export interface Toggle {
  readonly bool: boolean;
  readonly toggle: () => void;
  readonly setTrue: () => void;
  readonly setFalse: () => void;
}

export function useToggle(initial = false): Toggle {
  const [bool, set] = useState(initial);
  const operations = useMemo(
    () => ({ toggle: () => set((old) => !old), setTrue: () => set(true), setFalse: () => set(false) }),
    [],
  );
  return { bool, ...operations };
}
