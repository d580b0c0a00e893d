/** Messages that the user hasn't seen yet. */
export class UnreadMessages {
  /**
   * Messages leave this set when they scroll into view or when `clear` is called.
   */
  readonly #unread = new Set<Element>();
  readonly #observer: IntersectionObserver;

  /** `pane` is the element in which the messages scroll. */
  constructor(
    pane: Element,
    private readonly onChange: (count: number) => void,
  ) {
    this.#observer = new IntersectionObserver((entries) => this.#removeSeen(entries), { root: pane });
  }

  get count(): number {
    return this.#unread.size;
  }

  add(message: Element): void {
    this.#unread.add(message);
    this.#observer.observe(message);
    this.onChange(this.count);
  }

  clear(): void {
    this.#observer.disconnect();
    // `onChange` is called only if the count really changes.
    if (this.count === 0) return;
    this.#unread.clear();
    this.onChange(0);
  }

  destroy(): void {
    this.#observer.disconnect();
  }

  #removeSeen(entries: readonly IntersectionObserverEntry[]): void {
    // `delete` returns false for messages that are no longer in the set, so entries that arrive
    // after `clear` are ignored. Entries that don't intersect keep their message unread.
    const seen = entries.filter(({ isIntersecting, target }) => isIntersecting && this.#unread.delete(target));
    if (seen.length === 0) return;
    for (const { target } of seen) this.#observer.unobserve(target);
    this.onChange(this.count);
  }
}
