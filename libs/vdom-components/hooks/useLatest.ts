import { useRef } from 'preact/hooks';

/** Lets what lives longer than a rendering find the value of the last one. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
