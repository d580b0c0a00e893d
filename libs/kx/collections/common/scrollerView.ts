/** Visible area of a scroller, in window coordinates. */
export class ScrollerView {
  readonly #isPage: boolean;

  constructor(readonly scroller: HTMLElement) {
    this.#isPage = scroller === document.documentElement || scroller === document.body;
  }

  get top(): number {
    return this.#isPage ? 0 : this.scroller.getBoundingClientRect().top + this.scroller.clientTop;
  }

  get bottom(): number {
    return this.top + this.scroller.clientHeight * this.zoom;
  }

  /** Scrolls down by a distance in the window. Ignores differences that come from rounding. */
  scrollBy(distance: number): void {
    if (Math.abs(distance) >= 1) this.scroller.scrollTop += distance / this.zoom;
  }

  /** Returns how far the content has moved down in the window since the scroll position was `scrollTop`. */
  movedSince(scrollTop: number): number {
    return (scrollTop - this.scroller.scrollTop) * this.zoom;
  }

  /** Pixels of the window for each pixel of the scroll position. Pages can set the property "zoom". */
  get zoom(): number {
    return this.scroller.currentCSSZoom ?? 1;
  }

  /** The window receives the scroll events of the page. */
  get eventTarget(): EventTarget {
    return this.#isPage ? window : this.scroller;
  }
}
