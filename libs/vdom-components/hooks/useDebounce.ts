import { useEffect, useState } from 'preact/hooks';

/** The value as it was before it began to change, until it has stayed the same for some milliseconds. */
export function useDebounce<Value>(value: Value, delay: number): Value {
  const [settled, setSettled] = useState({ value });
  useEffect(() => {
    const timer = setTimeout(() => setSettled((old) => (Object.is(old.value, value) ? old : { value })), delay);
    return () => clearTimeout(timer);
  }, [value, delay]);
  return settled.value;
}
