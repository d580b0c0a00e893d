import { useState } from 'preact/hooks';

/** A text from which a component makes the ids of its parts. It stays the same as long as the component lives. */
export function useId(): string {
  const [id] = useState(() => `_${Math.random().toString(36).slice(2)}`);
  return id;
}
