/*
 * Passes size changes of an element from one source, a resize observer or scroll sensors, to two
 * groups of listeners. Those without an interval are called directly, or after the next paint if
 * sensors report the change. The others get the size through their own timers. Listeners can come
 * and go while the source runs, but `start` and `stop` are left to the caller, who can use
 * `isEmpty` to decide when to stop.
 */
import { afterPaint } from 'vdom-components/utils';
import { ScrollSensors } from './scrollSensors.ts';
import { type ResizeListener, type ThrottledListener, throttleListener } from './throttledListener.ts';

/** Observes the size of one element for all its listeners. */
export class ResizeTracker {
  readonly #element: HTMLElement;
  readonly #immediate = new Set<ResizeListener>();
  readonly #throttled = new Map<ResizeListener, ThrottledListener>();
  readonly #usesObserver: boolean;
  /** Whether the element also fires an event when its size changes. */
  readonly #dispatchesEvent: boolean;
  #observer: ResizeObserver | undefined;
  #sensors: ScrollSensors | undefined;
  #cancelNotification: (() => void) | undefined;

  constructor(element: HTMLElement, useObserver: boolean) {
    this.#element = element;
    this.#usesObserver = useObserver && 'ResizeObserver' in globalThis;
    this.#dispatchesEvent = element.hasAttribute('data-kx-resize-notify');
  }

  /** Merges calls within the interval, in milliseconds, into one. */
  addListener(listener: ResizeListener, interval?: number): void {
    // An interval of 0 counts as none.
    if (!interval) {
      this.#immediate.add(listener);
      return;
    }
    // Adding a listener again replaces its timer, so a size still waiting in the old one isn't
    // delivered.
    this.#throttled.get(listener)?.stop();
    const notify: ResizeListener = (width, height) => {
      listener(width, height);
      // Fires here, not in `#callThrottled`, so that the event follows the delayed call.
      this.#dispatchResize();
    };
    this.#throttled.set(listener, throttleListener(notify, interval));
  }

  removeListener(listener: ResizeListener): void {
    const throttled = this.#throttled.get(listener);
    if (!throttled) {
      this.#immediate.delete(listener);
      return;
    }
    this.#throttled.delete(listener);
    throttled.stop();
  }

  isEmpty(): boolean {
    return this.#immediate.size === 0 && this.#throttled.size === 0;
  }

  start(): void {
    if (!this.#usesObserver) {
      this.#sensors = new ScrollSensors(this.#element, () => this.#notifyAfterPaint());
      return;
    }
    this.#observer = new ResizeObserver((entries) => {
      // Only the newest entry counts. Without a border box, `#notify` gets undefined and falls
      // back to the offset size.
      const box = entries.at(-1)?.borderBoxSize?.[0];
      this.#notify(box?.inlineSize, box?.blockSize);
    });
    this.#observer.observe(this.#element, { box: 'border-box' });
  }

  /** Resets the sensors after the element was hidden or not in the page, and reports a changed size. */
  initialize(): void {
    this.#sensors?.initialize();
  }

  stop(): void {
    this.#cancelNotification?.();
    this.#observer?.disconnect();
    this.#sensors?.remove();
  }

  #notifyAfterPaint(): void {
    const { offsetWidth, offsetHeight } = this.#element;
    if (this.#immediate.size > 0) {
      // If sizes 120 and 130 arrive before the paint, only 130 is reported.
      this.#cancelNotification?.();
      this.#cancelNotification = afterPaint(() => this.#callImmediate(offsetWidth, offsetHeight));
    }
    this.#callThrottled(offsetWidth, offsetHeight);
  }

  #notify(width = this.#element.offsetWidth, height = this.#element.offsetHeight): void {
    if (this.#immediate.size > 0) this.#callImmediate(width, height);
    this.#callThrottled(width, height);
  }

  #callImmediate(width: number, height: number): void {
    // Loops over a copy, so listeners may add or remove others during the call.
    for (const listener of [...this.#immediate]) listener(width, height);
    this.#dispatchResize();
  }

  #callThrottled(width: number, height: number): void {
    for (const { call } of this.#throttled.values()) call(width, height);
  }

  #dispatchResize(): void {
    if (this.#dispatchesEvent) this.#element.dispatchEvent(new Event('kx-resize'));
  }
}
