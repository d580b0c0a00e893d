/** As wide as the letters of the page are high. */
function createProbe(): HTMLElement {
  const probe = document.createElement('div');
  probe.ariaHidden = 'true';
  Object.assign(probe.style, { position: 'fixed', inset: '0 auto auto 0', width: '1rem', visibility: 'hidden' });
  return probe;
}

/** Tells drawings when the user has enlarged the text of the page, which leaves the sizes of most elements as they are. */
class TextSize {
  readonly #listeners = new Set<() => void>();
  #probe: HTMLElement | undefined;
  #observer: ResizeObserver | undefined;
  #width: number | undefined;

  follow(listener: () => void): void {
    this.#listeners.add(listener);
    if (this.#probe) return;
    this.#probe = createProbe();
    document.body.append(this.#probe);
    this.#width = undefined;
    this.#observer = new ResizeObserver((entries) => this.#compare(entries.at(-1)?.contentRect.width));
    this.#observer.observe(this.#probe);
  }

  leave(listener: () => void): void {
    this.#listeners.delete(listener);
    if (this.#listeners.size > 0) return;
    this.#observer?.disconnect();
    this.#probe?.remove();
    this.#probe = undefined;
  }

  /** The browser tells the first width by itself, so that nothing has to be laid out for it now. */
  #compare(width: number | undefined): void {
    const isFirst = this.#width === undefined;
    if (width === this.#width) return;
    this.#width = width;
    if (isFirst) return;
    for (const listener of [...this.#listeners]) listener();
  }
}

export const textSize = new TextSize();
