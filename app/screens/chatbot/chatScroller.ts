/** Pixels from the end within which the user counts as reading the newest message. */
const nearEnd = 48;

/**
 * Keeps the end of the talk in sight while it grows: cards and pictures of an answer come after its text. A user who has
 * scrolled up stays where they read.
 */
export class ChatScroller {
  /** Pixels between what is seen and the end, 0 when the end is to stay in sight. */
  #fromEnd: number;
  /** Until somebody touches it, the talk scrolls by itself alone, as entries get their real heights. */
  #isByHand = false;
  #frame = 0;
  readonly #ended = new AbortController();

  /** The element scrolls, and holds all that can grow in its only child. */
  constructor(
    private readonly element: HTMLElement,
    fromEnd = 0,
  ) {
    this.#fromEnd = fromEnd;
    const { signal } = this.#ended;
    const sizes = new ResizeObserver(() => this.#keep());
    for (const each of [element, ...element.children]) sizes.observe(each);
    signal.addEventListener('abort', () => {
      sizes.disconnect();
      cancelAnimationFrame(this.#frame);
    });
    const options = { passive: true, signal };
    for (const type of ['pointerdown', 'wheel', 'keydown']) {
      element.addEventListener(
        type,
        () => {
          this.#isByHand = true;
        },
        options,
      );
    }
    element.addEventListener('scroll', () => this.#measure(), options);
  }

  /** For the way back. */
  get fromEnd(): number {
    return this.#fromEnd;
  }

  toEnd(): void {
    this.#isByHand = false;
    this.#fromEnd = 0;
    // What comes new is laid out with the frame, so that measuring costs nothing then.
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => this.#keep());
  }

  end(): void {
    this.#ended.abort();
  }

  #measure(): void {
    if (!this.#isByHand) return;
    const { scrollHeight, scrollTop, clientHeight } = this.element;
    const distance = scrollHeight - scrollTop - clientHeight;
    this.#fromEnd = distance > nearEnd ? distance : 0;
  }

  #keep(): void {
    if (this.#isByHand && this.#fromEnd > 0) return;
    const { scrollHeight, clientHeight } = this.element;
    this.element.scrollTop = scrollHeight - clientHeight - this.#fromEnd;
  }
}
