import { Runtime } from './runtime.ts';

/**
 * A value or function that a lower folder needs from a higher one, which it may not import. The lower folder declares
 * the hook with a simple fallback. The higher one sets its value in `register(runtime)`.
 */
export class Hook<T> {
  constructor(readonly fallback: T) {}

  /** The current runtime's value, or the fallback. */
  get current(): T {
    return Runtime.current.read(this);
  }
}
