/** Creates an invisible element that is as wide as the page's font size. */
function createProbe(): HTMLElement {
  const probe = document.createElement('div');
  probe.ariaHidden = 'true';
  Object.assign(probe.style, { position: 'fixed', inset: '0 auto auto 0', width: '1rem', visibility: 'hidden' });
  return probe;
}

/** Notifies drawings when the user changes the text size of the page, which doesn't resize most elements. */
class TextSize {
  readonly #listeners = new Set<() => void>();
  #probe: HTMLElement | undefined;
  #observer: ResizeObserver | undefined;
  #width: number | undefined;

  subscribe(listener: () => void): void {
    this.#listeners.add(listener);
    if (this.#probe) return;
    this.#probe = createProbe();
    document.body.append(this.#probe);
    this.#width = undefined;
    this.#observer = new ResizeObserver((entries) => this.#compare(entries.at(-1)?.contentRect.width));
    this.#observer.observe(this.#probe);
  }

  unsubscribe(listener: () => void): void {
    this.#listeners.delete(listener);
    if (this.#listeners.size > 0) return;
    this.#observer?.disconnect();
    this.#probe?.remove();
    this.#probe = undefined;
  }

  /** The first width comes from the observer, so that `subscribe` doesn't force a layout to measure it. */
  #compare(width: number | undefined): void {
    const isFirst = this.#width === undefined;
    if (width === this.#width) return;
    this.#width = width;
    if (isFirst) return;
    for (const listener of [...this.#listeners]) listener();
  }
}

export const textSize = new TextSize();
