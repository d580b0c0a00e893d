import './sensors.css';

function makeSensor(name: string): HTMLElement {
  const sensor = document.createElement('div');
  sensor.className = name;
  sensor.ariaHidden = 'true';
  sensor.append(document.createElement('div'));
  return sensor;
}

/**
 * Two hidden blocks that cover an element and are scrolled to their end. When the element grows, the browser has to
 * scroll back one of them, and when it shrinks, the other one. Their scroll events report the change.
 */
export class ScrollSensors {
  readonly #expansion = makeSensor('kx-helper-detect-expansion');
  readonly #contraction = makeSensor('kx-helper-detect-contraction');
  #width = 0;
  #height = 0;
  /** Remaining attempts to restore the scroll offsets, which browsers sometimes lose during layout. */
  #retries = 0;

  constructor(
    readonly element: Element,
    readonly onResize: () => void,
  ) {
    element.classList.add('kx-helper-detect-resize');
    element.prepend(this.#contraction, this.#expansion);
    for (const sensor of [this.#contraction, this.#expansion]) sensor.addEventListener('scroll', this.#handleScroll);
    this.check(false);
  }

  /** Resets the sensors after the element was hidden or not in the page. */
  initialize(): void {
    if (!this.check(true) && this.#isDisplayed()) this.#reset();
  }

  /** Returns whether the size has changed since the last check. */
  check(notify: boolean): boolean {
    if (!this.#isDisplayed()) return false;
    const { offsetWidth, offsetHeight } = this.#expansion;
    if (offsetWidth === this.#width && offsetHeight === this.#height) return false;
    this.#width = offsetWidth;
    this.#height = offsetHeight;
    this.#retries = 2;
    this.#reset();
    if (notify) this.onResize();
    return true;
  }

  remove(): void {
    this.#contraction.remove();
    this.#expansion.remove();
    this.element.classList.remove('kx-helper-detect-resize');
  }

  readonly #handleScroll = (event: Event): void => {
    event.stopPropagation();
    if (this.check(true) || this.#retries === 0 || !this.#isDisplayed() || this.#isScrolled()) return;
    this.#retries--;
    this.#reset();
  };

  #isDisplayed(): boolean {
    return this.#expansion.offsetParent !== null;
  }

  #isScrolled(): boolean {
    return this.#expansion.scrollLeft !== 0 && this.#expansion.scrollTop !== 0;
  }

  #reset(): void {
    const inner = this.#expansion.firstElementChild;
    if (!(inner instanceof HTMLElement)) return;
    // If a CSS pixel is smaller than a device pixel, the first steps may not scroll.
    for (let step = 1; step <= 5 && (step === 1 || !this.#isScrolled()); step++) {
      inner.style.width = `${this.#width + step}px`;
      inner.style.height = `${this.#height + step}px`;
      this.#expansion.scrollTo(step, step);
    }
    this.#contraction.scrollTo(this.#width, this.#height);
  }
}
