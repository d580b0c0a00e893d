import { findControl, isHandlingAction } from '../../kernel/dom/press.ts';
import { hasScrolledSince } from '../../kernel/dom/recentInput.ts';
import { reactionTime } from '../../kernel/dom/seenItems.ts';

const controlOf = (element: Element) => findControl(element) ?? element;

/** Remembers where the user has seen an open popup before it moved, until they can have reacted to that. */
export class SeenPlace {
  #place: DOMRect | undefined;

  constructor(
    private readonly popup: Element,
    private readonly layer: Element,
  ) {}

  /** Call this before the popup moves. */
  remember(): void {
    // Users expect what they have caused themselves.
    if (this.#place || isHandlingAction() || hasScrolledSince(performance.now())) return;
    this.#place = this.popup.getBoundingClientRect();
    setTimeout(() => {
      this.#place = undefined;
    }, reactionTime);
  }

  /**
   * Returns what the user has seen under the pointer, if the popup's movement has put something else there. The page
   * around the popup counts as one element.
   */
  findSeen({ target, clientX, clientY }: MouseEvent): Element | undefined {
    const { popup } = this;
    if (!this.#place || !(target instanceof Element)) return undefined;
    const isInside = popup.contains(target);
    // Another popup that was opened from this one covers it.
    if (!isInside && this.layer.contains(target)) return undefined;
    const { left, top, width, height } = popup.getBoundingClientRect();
    const x = clientX - this.#place.left;
    const y = clientY - this.#place.top;
    if (x < 0 || x >= width || y < 0 || y >= height) return isInside ? document.body : undefined;
    const part = document.elementFromPoint(left + x, top + y);
    const seen = part && popup.contains(part) ? part : popup;
    return controlOf(seen) === controlOf(target) ? undefined : seen;
  }
}
