import { clickTolerance } from '../../kernel/dom/press.ts';

/**
 * Distinguishes movements of the pointer from movements of the elements below it. Browsers report both as
 * `pointerover`, but only the user's own movement may extend a selection.
 */
export class PointerTravel {
  #x = 0;
  #y = 0;
  /**
   * Where the user has pressed. Undefined as soon as the pointer leaves that place, because the user is then dragging.
   */
  #start: { readonly x: number; readonly y: number } | undefined;

  /** Whether the pointer has stayed where the user pressed. */
  get isResting(): boolean {
    return this.#start !== undefined;
  }

  press(event: MouseEvent): void {
    this.update(event);
    this.#start = { x: event.clientX, y: event.clientY };
  }

  /**
   * Call this for every event of the pointer. Returns whether the user has moved it since the previous one. Hands are
   * never quite still, so small movements during a press don't count.
   */
  update({ clientX: x, clientY: y }: MouseEvent): boolean {
    const hasMoved = x !== this.#x || y !== this.#y;
    this.#x = x;
    this.#y = y;
    if (this.#start && Math.hypot(x - this.#start.x, y - this.#start.y) > clickTolerance) this.#start = undefined;
    return hasMoved && !this.#start;
  }
}
