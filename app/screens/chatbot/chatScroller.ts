/** Distance from the end within which the user counts as reading the newest message, in pixels. */
const nearEnd = 48;

/**
 * Keeps the end of the chat visible while it grows, since cards and pictures load after the text of an answer. If the
 * user has scrolled up, the chat stays where it is.
 */
export class ChatScroller {
  /** Distance between the visible part and the end, in pixels. 0 keeps the end visible. */
  #fromEnd: number;
  /**
   * True after the user has touched the chat, or used the wheel or a key. Until then, it only scrolls by itself, as
   * entries get their final heights.
   */
  #hasUserScrolled = false;
  #frame = 0;
  readonly #ended = new AbortController();

  /** The element scrolls. Its only child contains everything that can grow. */
  constructor(
    private readonly element: HTMLElement,
    fromEnd = 0,
  ) {
    this.#fromEnd = fromEnd;
    const { signal } = this.#ended;
    const sizes = new ResizeObserver(() => this.#keepPosition());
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
          this.#hasUserScrolled = true;
        },
        options,
      );
    }
    element.addEventListener('scroll', () => this.#measure(), options);
  }

  /** Scroll position to restore when the user returns. */
  get fromEnd(): number {
    return this.#fromEnd;
  }

  toEnd(): void {
    this.#hasUserScrolled = false;
    this.#fromEnd = 0;
    // Waits for the next frame, which lays out new entries anyway, so that measuring them costs nothing.
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => this.#keepPosition());
  }

  end(): void {
    this.#ended.abort();
  }

  #measure(): void {
    if (!this.#hasUserScrolled) return;
    const { scrollHeight, scrollTop, clientHeight } = this.element;
    const distance = scrollHeight - scrollTop - clientHeight;
    this.#fromEnd = distance > nearEnd ? distance : 0;
  }

  #keepPosition(): void {
    if (this.#hasUserScrolled && this.#fromEnd > 0) return;
    const { scrollHeight, clientHeight } = this.element;
    this.element.scrollTop = scrollHeight - clientHeight - this.#fromEnd;
  }
}
