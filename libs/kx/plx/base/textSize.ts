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
  #width = 0;

  follow(listener: () => void): void {
    this.#listeners.add(listener);
    if (this.#probe) return;
    this.#probe = createProbe();
    document.body.append(this.#probe);
    this.#width = this.#probe.offsetWidth;
    this.#observer = new ResizeObserver(() => this.#check());
    this.#observer.observe(this.#probe);
  }

  leave(listener: () => void): void {
    this.#listeners.delete(listener);
    if (this.#listeners.size > 0) return;
    this.#observer?.disconnect();
    this.#probe?.remove();
    this.#probe = undefined;
  }

  #check(): void {
    const width = this.#probe?.offsetWidth ?? 0;
    if (width === this.#width) return;
    this.#width = width;
    for (const listener of [...this.#listeners]) listener();
  }
}

export const textSize = new TextSize();
