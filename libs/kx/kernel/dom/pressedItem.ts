/** Movement of the pointer between press and release that still counts as a click, in pixels. */
export const clickTolerance = 8;

/**
 * Remembers which item the user has pressed. If items move before the release, the browser reports another item as the
 * target of the click, or the element that contains both.
 */
export class PressedItem<Key> {
  #press: { readonly key: Key | undefined; readonly x: number; readonly y: number } | undefined;

  /** `findKey` returns the key of the item that contains an element. */
  constructor(private readonly findKey: (target: EventTarget | null) => Key | undefined) {}

  /** Call this for each `pointerdown`. */
  press({ target, clientX, clientY }: MouseEvent): void {
    this.#press = { key: this.findKey(target), x: clientX, y: clientY };
  }

  /** Returns the key of the item that a click refers to. Clicks of keys and scripts refer to their target. */
  takeClicked({ target, clientX, clientY }: MouseEvent): Key | undefined {
    const press = this.#press;
    this.#press = undefined;
    const isSamePlace = press && Math.hypot(clientX - press.x, clientY - press.y) <= clickTolerance;
    return isSamePlace ? press.key : this.findKey(target);
  }
}
