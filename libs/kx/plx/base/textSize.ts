/** Creates an invisible element that is as wide as the page's font size. */
function createProbe(): HTMLElement {
  const probe = document.createElement('div');
  probe.ariaHidden = 'true';
  Object.assign(probe.style, { position: 'fixed', inset: '0 auto auto 0', width: '1rem', visibility: 'hidden' });
  return probe;
}

const readFontSize = () => getComputedStyle(document.documentElement).fontSize;

/** Notifies drawings when the user changes the text size of the page, which doesn't resize most elements. */
class TextSize {
  readonly #listeners = new Set<() => void>();
  #probe: HTMLElement | undefined;
  #observer: ResizeObserver | undefined;
  #fontSize = '';

  subscribe(listener: () => void): void {
    this.#listeners.add(listener);
    if (this.#probe) return;
    this.#probe = createProbe();
    document.body.append(this.#probe);
    this.#fontSize = readFontSize();
    this.#observer = new ResizeObserver(() => this.#notifyIfChanged());
    this.#observer.observe(this.#probe);
  }

  unsubscribe(listener: () => void): void {
    this.#listeners.delete(listener);
    if (this.#listeners.size > 0) return;
    this.#observer?.disconnect();
    this.#probe?.remove();
    this.#probe = undefined;
  }

  /** The observer also calls this once at the start. The text size may have changed before that. */
  #notifyIfChanged(): void {
    const fontSize = readFontSize();
    if (fontSize === this.#fontSize) return;
    this.#fontSize = fontSize;
    for (const listener of [...this.#listeners]) listener();
  }
}

export const textSize = new TextSize();
