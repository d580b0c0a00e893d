import { useRef } from 'preact/hooks';

/** Gives code that outlives a rendering access to the latest value. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
