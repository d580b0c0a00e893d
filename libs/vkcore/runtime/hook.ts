import { Runtime } from './runtime.ts';

/**
 * Something that a lower folder needs of a higher one, which it may not import. The lower one declares the hook with a
 * plain default, the higher one fills it from its `register(runtime)`.
 */
export class Hook<T> {
  constructor(readonly fallback: T) {}

  /** What the current runtime has here. */
  get current(): T {
    return Runtime.current.read(this);
  }
}
