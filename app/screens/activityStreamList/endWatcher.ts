/** So many pixels before the end shows, there should be more. */
const lead = 400;

/**
 * Asks for more while the end of a scrolled list is near. `watch` is to be called again after each step: only a new
 * observation tells of an end that is still in sight.
 */
export class EndWatcher {
  readonly #observer: IntersectionObserver;

  constructor(
    scroller: HTMLElement,
    private readonly end: HTMLElement,
    showMore: () => void,
  ) {
    this.#observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && showMore(), {
      root: scroller,
      rootMargin: `0px 0px ${lead}px`,
    });
    this.watch();
  }

  watch(): void {
    this.#observer.disconnect();
    this.#observer.observe(this.end);
  }

  disconnect(): void {
    this.#observer.disconnect();
  }
}
