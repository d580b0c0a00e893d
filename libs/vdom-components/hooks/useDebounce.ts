import { useEffect, useState } from 'preact/hooks';

/** Returns the old value until the new one has stayed the same for `delay` milliseconds. */
export function useDebounce<Value>(value: Value, delay: number): Value {
  const [settled, setSettled] = useState({ value });
  useEffect(() => {
    const timer = setTimeout(() => setSettled((old) => (Object.is(old.value, value) ? old : { value })), delay);
    return () => clearTimeout(timer);
  }, [value, delay]);
  return settled.value;
}
