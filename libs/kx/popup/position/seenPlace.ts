import { findControl, isHandlingAction } from '../../kernel/dom/press.ts';
import { hasScrolledSince } from '../../kernel/dom/recentInput.ts';

/** Time between looking at something and pressing it, in milliseconds. */
const reactionTime = { shortest: 200, longest: 400 };

const partOf = (element: Element) => findControl(element) ?? element.closest('li, [role]') ?? element;

/** Remembers where the user has seen an open popup before it moved. */
export class SeenPlace {
  /** Former places of the popup, with the times at which it left them. The oldest is first. */
  #places: { readonly end: number; readonly left: number; readonly top: number }[] = [];
  /** When the popup came to its present place. */
  #start = performance.now();

  constructor(
    private readonly popup: Element,
    private readonly layer: Element,
  ) {}

  /** Call this before the popup moves. */
  remember(): void {
    const now = performance.now();
    const isTooShort = now - this.#start < reactionTime.shortest;
    this.#start = now;
    this.#places = this.#places.filter(({ end }) => end > now - reactionTime.longest);
    // Users expect what they have caused themselves. And they can't have aimed at a popup that was there so shortly, for
    // example because the page scrolls to make room for it.
    if (isTooShort || isHandlingAction() || hasScrolledSince(now)) return;
    const { left, top } = this.popup.getBoundingClientRect();
    this.#places.push({ end: now, left, top });
  }

  /**
   * Returns what the user wants to press, if the popup's movement has just put something else under the pointer. The
   * page around the popup counts as one element. If the user may have seen either, returns the popup itself, so that the
   * press has no effect.
   */
  findSeen({ target, clientX, clientY, timeStamp }: MouseEvent): Element | undefined {
    const { popup } = this;
    if (this.#places.length === 0 || !(target instanceof Element)) return undefined;
    const isInside = popup.contains(target);
    // Another popup that was opened from this one covers it.
    if (!isInside && this.layer.contains(target)) return undefined;
    const { left, top, width, height } = popup.getBoundingClientRect();
    const findAt = (time: number) => {
      const place = this.#places.find(({ end }) => end > time);
      if (!place) return isInside ? partOf(target) : document.body;
      const [x, y] = [clientX - place.left, clientY - place.top];
      if (x < 0 || x >= width || y < 0 || y >= height) return document.body;
      const part = document.elementFromPoint(left + x, top + y);
      return part && popup.contains(part) ? partOf(part) : popup;
    };
    // A busy page handles the press later.
    const [first, last] = [findAt(timeStamp - reactionTime.longest), findAt(timeStamp - reactionTime.shortest)];
    if (first !== last) return popup;
    return first === (isInside ? partOf(target) : document.body) ? undefined : first;
  }
}
