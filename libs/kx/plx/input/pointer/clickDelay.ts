import { compareValues } from '../../../kernel/equality.ts';
import type { Id, Peer } from '../../component/contract.ts';

interface PagePoint {
  readonly pageX: number;
  readonly pageY: number;
}

/** Maximum time between the two clicks or taps, in milliseconds. */
const DOUBLE_CLICK_LIMIT = 250;
const DOUBLE_TAP_LIMIT = 600;

/** Delays a click as long as it can become a double click. */
export class ClickDelay<Click extends PagePoint> {
  readonly #deliver: (click: Click) => void;
  #pendingClick: Click | undefined;
  #count = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(deliver: (click: Click) => void) {
    this.#deliver = deliver;
  }

  get isWaiting(): boolean {
    return this.#pendingClick !== undefined;
  }

  add(click: Click): void {
    const { pageX, pageY } = this.#pendingClick ?? {};
    if (pageX === click.pageX && pageY === click.pageY) {
      this.#count++;
      return;
    }
    if (this.#pendingClick) this.#deliverPending();
    this.#pendingClick = click;
    this.#count = 1;
    this.#timer = setTimeout(() => this.#deliverPending(), DOUBLE_CLICK_LIMIT);
  }

  /**
   * Returns true if there were exactly two clicks at the last point. Call this once for each double click that the
   * browser reports.
   */
  takeDoubleClick(): boolean {
    const isDouble = this.#count === 2;
    this.#count = 0;
    return isDouble;
  }

  /** Drops a click that has become a double click, or whose component is destroyed. */
  cancel(): void {
    clearTimeout(this.#timer);
    this.#pendingClick = undefined;
    this.#count = 0;
  }

  #deliverPending(): void {
    const click = this.#pendingClick;
    this.cancel();
    if (click) this.#deliver(click);
  }
}

/** Recognizes the second of two taps on the same item, even if new data has replaced its peer. */
export class DoubleTap {
  #first: { readonly peer: Peer; readonly id: Id; readonly time: number } | undefined;

  isSecond(peer: Peer | undefined): boolean {
    const first = this.#first;
    const id = peer?.getId?.();
    const isSameItem =
      peer !== undefined &&
      (peer === first?.peer ||
        (id !== undefined && peer.constructor === first?.peer.constructor && compareValues(id, first.id)));
    const isSecond = isSameItem && Date.now() - (first?.time ?? 0) < DOUBLE_TAP_LIMIT;
    this.#first = peer && !isSecond ? { peer, id, time: Date.now() } : undefined;
    return isSecond;
  }
}
