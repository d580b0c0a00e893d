/** Visible area of a scroller, in window coordinates. */
export class ScrollerView {
  readonly #isPage: boolean;

  constructor(readonly scroller: HTMLElement) {
    this.#isPage = scroller === document.documentElement || scroller === document.body;
  }

  get top(): number {
    return this.#isPage ? 0 : this.scroller.getBoundingClientRect().top + this.scroller.clientTop;
  }

  /** The window receives the scroll events of the page. */
  get eventTarget(): EventTarget {
    return this.#isPage ? window : this.scroller;
  }
}
