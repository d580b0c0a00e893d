/**
 * Tells movements of the pointer from those of elements below it. Browsers report both as `pointerover`, but only the
 * user's own movement may extend a selection.
 */
export class PointerTravel {
  #x = 0;
  #y = 0;

  /** Call this for every event of the pointer. Returns whether it has moved since the previous one. */
  update({ clientX, clientY }: MouseEvent): boolean {
    const hasMoved = clientX !== this.#x || clientY !== this.#y;
    this.#x = clientX;
    this.#y = clientY;
    return hasMoved;
  }
}
