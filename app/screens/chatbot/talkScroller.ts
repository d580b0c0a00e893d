/** Pixels from the end within which the user counts as reading the newest message. */
const nearEnd = 48;

/**
 * Keeps the end of the talk in sight while it grows: cards and pictures of an answer come after its text. A user who has
 * scrolled up stays where they read.
 */
export class TalkScroller {
  /** Pixels between what is seen and the end. */
  #fromEnd: number;
  /** Until the user scrolls, a place further up is kept, too: the talk is still being drawn. */
  #isReturning: boolean;
  readonly #ended = new AbortController();

  /** The element scrolls, and holds all that can grow in its only child. */
  constructor(
    private readonly element: HTMLElement,
    fromEnd = 0,
  ) {
    this.#fromEnd = fromEnd;
    this.#isReturning = fromEnd > 0;
    const { signal } = this.#ended;
    const sizes = new ResizeObserver(() => this.#keep());
    for (const each of [element, ...element.children]) sizes.observe(each);
    signal.addEventListener('abort', () => sizes.disconnect());
    const scrolledByHand = () => {
      this.#isReturning = false;
    };
    for (const type of ['pointerdown', 'wheel', 'keydown']) {
      element.addEventListener(type, scrolledByHand, { passive: true, signal });
    }
    element.addEventListener(
      'scroll',
      () => {
        if (!this.#isReturning) this.#fromEnd = this.#measure();
      },
      { passive: true, signal },
    );
  }

  /** For the way back. */
  get fromEnd(): number {
    return this.#fromEnd;
  }

  toEnd(): void {
    this.#isReturning = false;
    this.#fromEnd = 0;
    this.#keep();
  }

  end(): void {
    this.#ended.abort();
  }

  #measure(): number {
    const { scrollHeight, scrollTop, clientHeight } = this.element;
    return Math.max(0, scrollHeight - scrollTop - clientHeight);
  }

  #keep(): void {
    if (!this.#isReturning && this.#fromEnd > nearEnd) return;
    const { scrollHeight, clientHeight } = this.element;
    this.element.scrollTop = scrollHeight - clientHeight - this.#fromEnd;
  }
}
