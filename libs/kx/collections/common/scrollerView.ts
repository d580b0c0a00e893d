/** What the user sees of a scroller, in the coordinates of the window. */
export class ScrollerView {
  readonly #isPage: boolean;

  constructor(readonly scroller: HTMLElement) {
    this.#isPage = scroller === document.documentElement || scroller === document.body;
  }

  get top(): number {
    return this.#isPage ? 0 : this.scroller.getBoundingClientRect().top + this.scroller.clientTop;
  }

  /** The page tells of its scrolling at the window. */
  get eventTarget(): EventTarget {
    return this.#isPage ? window : this.scroller;
  }
}
