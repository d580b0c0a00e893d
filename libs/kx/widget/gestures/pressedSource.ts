/**
 * Makes an element draggable while it's pressed. Browsers look for a draggable element only when the pointer starts to
 * move, and at the place of the press. If the pressed element has moved or was redrawn by then, they find another one.
 */
export class PressedSource {
  #element: HTMLElement | undefined;
  #isRootArmed = false;

  /** `root` contains all elements that can be dragged. */
  constructor(private readonly root: HTMLElement) {}

  get element(): HTMLElement | undefined {
    return this.#element;
  }

  arm(element: HTMLElement | undefined): void {
    this.disarm();
    this.#element = element;
    if (!element) return;
    element.draggable = true;
    // Starts the drag if nothing else is draggable at the place of the press.
    this.#isRootArmed = !this.root.draggable;
    this.root.draggable = true;
  }

  disarm(): void {
    this.#element?.removeAttribute('draggable');
    this.#element = undefined;
    if (this.#isRootArmed) this.root.removeAttribute('draggable');
    this.#isRootArmed = false;
  }

  /**
   * Returns the element from which the browser drags the pressed one. Undefined if the user drags something else, such
   * as a link inside.
   */
  findOrigin({ target, dataTransfer }: DragEvent): HTMLElement | undefined {
    const source = this.#element;
    if (!source || !(target instanceof HTMLElement)) return undefined;
    if (target === source) return target;
    if (source.contains(target)) return undefined;
    // If a link is at the place of the press now, the browser has added its address.
    dataTransfer?.clearData();
    return target;
  }
}
