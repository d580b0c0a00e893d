/**
 * Keeps touched elements in the document when they're no longer drawn. The browser reports a touch only to the element
 * where it began.
 */
export class TouchedElements {
  readonly #getTargets: () => readonly EventTarget[];
  readonly #hiddenElements = new Set<Element>();
  #listeners: AbortController | undefined;

  constructor(getTargets: () => readonly EventTarget[]) {
    this.#getTargets = getTargets;
  }

  /** Removes the element. If it's touched, hides it first, and removes it when the last finger is lifted. */
  removeWhenReleased(element: SVGElement | HTMLElement, remove = () => element.remove()): void {
    const isTouched = this.#getTargets().some((target) => target instanceof Node && element.contains(target));
    if (!isTouched) {
      remove();
      return;
    }
    element.style.display = 'none';
    this.#hiddenElements.add(element);
    const removeAfterLastTouch = (event: Event) => {
      if (event instanceof TouchEvent && event.touches.length > 0) return;
      this.#hiddenElements.delete(element);
      remove();
    };
    this.#listeners ??= new AbortController();
    const { signal } = this.#listeners;
    for (const type of ['touchend', 'touchcancel'] as const)
      element.addEventListener(type, removeAfterLastTouch, { signal });
  }

  destroy(): void {
    this.#listeners?.abort();
    for (const element of this.#hiddenElements) element.remove();
    this.#hiddenElements.clear();
  }
}
