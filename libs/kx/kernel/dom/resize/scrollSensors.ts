import './sensors.css';

function makeSensor(name: string): HTMLElement {
  const sensor = document.createElement('div');
  sensor.className = name;
  sensor.ariaHidden = 'true';
  sensor.append(document.createElement('div'));
  return sensor;
}

/**
 * Two hidden blocks that cover an element and are scrolled to their end. The browser has to scroll the one back when the
 * element grows and the other when it shrinks, and so tells of both.
 */
export class ScrollSensors {
  readonly #expansion = makeSensor('kx-helper-detect-expansion');
  readonly #contraction = makeSensor('kx-helper-detect-contraction');
  #width = 0;
  #height = 0;
  /** Now and then a browser loses the offsets while it lays out the page; so often they are set again. */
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

  /** Also puts the sensors in order after the element was hidden or out of the page. */
  initialize(): void {
    if (!this.check(true) && this.#isDisplayed()) this.#reset();
  }

  /** Whether the size has changed since the last look. */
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
    // On screens where a pixel of the page is less than one of the device, the first steps may not scroll.
    for (let step = 1; step <= 5 && (step === 1 || !this.#isScrolled()); step++) {
      inner.style.width = `${this.#width + step}px`;
      inner.style.height = `${this.#height + step}px`;
      this.#expansion.scrollTo(step, step);
    }
    this.#contraction.scrollTo(this.#width, this.#height);
  }
}
