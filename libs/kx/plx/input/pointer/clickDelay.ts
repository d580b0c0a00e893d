interface Place {
  readonly pageX: number;
  readonly pageY: number;
}

const WAIT = 250;
const TAP_LIMIT = 600;

/** Delays a click as long as it can become a double click. */
export class ClickDelay<Click extends Place> {
  readonly #deliver: (click: Click) => void;
  #waiting: Click | undefined;
  #count = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(deliver: (click: Click) => void) {
    this.#deliver = deliver;
  }

  get isWaiting(): boolean {
    return this.#waiting !== undefined;
  }

  add(click: Click): void {
    const { pageX, pageY } = this.#waiting ?? {};
    if (pageX === click.pageX && pageY === click.pageY) {
      this.#count++;
      return;
    }
    if (this.#waiting) this.#end();
    this.#waiting = click;
    this.#count = 1;
    this.#timer = setTimeout(() => this.#end(), WAIT);
  }

  /**
   * Returns whether the last clicks were two at the same point. Call this once for each double click that the browser
   * reports.
   */
  takeDoubleClick(): boolean {
    const isDouble = this.#count === 2;
    this.#count = 0;
    return isDouble;
  }

  /** Drops a click that has become a double click, or whose component is destroyed. */
  cancel(): void {
    clearTimeout(this.#timer);
    this.#waiting = undefined;
    this.#count = 0;
  }

  #end(): void {
    const click = this.#waiting;
    this.cancel();
    if (click) this.#deliver(click);
  }
}

/** Recognizes the second of two taps on the same item. */
export class DoubleTap {
  #first: { readonly target: object; readonly time: number } | undefined;

  isSecond(target: object | undefined): boolean {
    const first = this.#first;
    const isSecond = target !== undefined && target === first?.target && Date.now() - first.time < TAP_LIMIT;
    this.#first = target && !isSecond ? { target, time: Date.now() } : undefined;
    return isSecond;
  }
}
