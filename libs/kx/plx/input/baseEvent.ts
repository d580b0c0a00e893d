import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';

/** Browser event, with the node of the drawing that it belongs to. */
export class BaseEvent<Native extends Event = Event> {
  readonly type: string;
  /** Replaced if the item is redrawn before the event is handled. */
  target: Displayable | undefined;
  readonly #native: Native;
  #isStopped = false;

  constructor(native: Native, type = native.type) {
    this.type = type;
    this.#native = native;
    this.target = native.target instanceof Node ? findOwner(native.target) : undefined;
  }

  static FindDisplayable(element: Node | null): Displayable | undefined {
    return findOwner(element);
  }

  getNativeEvent(): Native {
    return this.#native;
  }

  preventDefault(): void {
    if (this.#native.cancelable) this.#native.preventDefault();
  }

  /** Also prevents the browser's default action, since the drawing has handled the event. */
  stopPropagation(): void {
    this.#native.stopPropagation();
    this.preventDefault();
    this.#isStopped = true;
  }

  isPropagationStopped(): boolean {
    return this.#isStopped;
  }
}
