import { useState } from 'preact/hooks';

/** Returns a prefix for the ids of a component's parts. It stays the same as long as the component exists. */
export function useId(): string {
  const [id] = useState(() => `_${Math.random().toString(36).slice(2)}`);
  return id;
}
