import { Context } from '../../kernel/busy/context.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { ItemMetadata } from '../../providers/contract.ts';
import type { ScrollerView } from './scrollerView.ts';

/** Scroll position of a collection, in pixels and relative to a row. */
export interface RowPosition {
  readonly y?: number | null;
  readonly key?: unknown;
  readonly offsetY?: number | null;
  /** Set only in trees. */
  readonly parentKey?: unknown;
}

export interface ScrolledList {
  readonly rows: readonly HTMLElement[];
  /** Metadata of the same rows. */
  readonly metadata: readonly ItemMetadata[];
  /** Reports the current position to the application. */
  write(position: RowPosition): void;
  /**
   * Returns the index of the row at the top of the view. Undefined without rows. `topOf` returns the top edge of a row.
   */
  findRowAtTop(count: number, topOf: (index: number) => number, y: number): number | undefined;
  /**
   * Returns the distance of a row from the top of the window. Needed if rows are animated, which distorts their
   * measured position.
   */
  measureTop?(row: HTMLElement): number;
  /** Returns the parts of a position that refer to a row. */
  identify(row: ItemMetadata): Pick<RowPosition, 'key' | 'parentKey'>;
}

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** Reports which row is at the top, and restores positions. */
export class RowScroll {
  #frame = 0;
  #onMove = () => {};
  /** Whether the list has scrolled since the last frame. */
  #hasMoved = false;
  /** Last reported position. The list doesn't scroll if the application writes the same position back. */
  #reported: RowPosition | undefined;
  /** Position to scroll to as soon as enough rows are loaded. */
  #requested: RowPosition | undefined;

  constructor(
    private readonly list: ScrolledList,
    private readonly view: ScrollerView,
    position: RowPosition | null | undefined,
  ) {
    if (position && (isSet(position.key) || position.y)) this.#requested = position;
  }

  /** Key of the row that must be loaded to restore the position. */
  get keyToReach(): unknown {
    return this.#requested?.key ?? undefined;
  }

  /** Reports scrolling until the signal aborts. Calls `onMove` at most once per frame. */
  listen(signal: AbortSignal, onMove: () => void): void {
    const { eventTarget } = this.view;
    const handleScroll = () => {
      this.#hasMoved = true;
      this.#requestReport();
    };
    this.#onMove = onMove;
    eventTarget.addEventListener('scroll', handleScroll, { passive: true, signal });
    // When users scroll themselves, the requested position no longer applies.
    for (const type of ['wheel', 'touchmove', 'keydown']) {
      eventTarget.addEventListener(type, () => this.#dropRequest(), { passive: true, signal });
    }
    signal.addEventListener('abort', () => cancelAnimationFrame(this.#frame));
  }

  #requestReport(): void {
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      this.#reportPosition();
      if (this.#hasMoved) this.#onMove();
      this.#hasMoved = false;
    });
  }

  /** Call this before the list gets other data. If the new data has the row at the top, the list returns to it. */
  keepPosition(): void {
    if (this.#reported?.y) this.#requested ??= this.#reported;
  }

  /** Scrolls to a position that the application has set. */
  applyPosition(position: RowPosition | null | undefined): void {
    if (!position || equals(position, this.#reported)) return;
    this.#requested = position;
    this.resume(false);
  }

  /** Returns to the last position. Browsers scroll elements back to the top when they move within the page. */
  restore(): void {
    if (!this.#reported || this.#reported.y === this.view.scroller.scrollTop) return;
    this.#requested ??= this.#reported;
    this.resume(false);
  }

  /**
   * Scrolls towards the requested position, as far as rows are loaded. Without `hasMore`, no other rows will come, so
   * the list stays at the nearest position that it can reach.
   */
  resume(hasMore: boolean): void {
    const requested = this.#requested;
    // Other rows may be at the top, even if the list hasn't scrolled.
    if (!requested && this.#reported) this.#requestReport();
    if (requested && (this.#scrollTo(requested) || !hasMore)) void this.#scrollOnceDrawn(requested);
  }

  /**
   * Scrolls again when the content of the rows is complete. Rows grow until then, and not every browser keeps the
   * following ones in place.
   */
  async #scrollOnceDrawn(requested: RowPosition): Promise<void> {
    const [row] = this.list.rows;
    if (row) await Context.getContext(row).getBusyContext().whenReady();
    if (this.#requested !== requested) return;
    this.#scrollTo(requested);
    this.#dropRequest();
  }

  /** Returns whether the position was reached. */
  #scrollTo(requested: RowPosition): boolean {
    const { scroller } = this.view;
    const target = this.#findTarget(requested);
    if (target === undefined) return false;
    scroller.scrollTo({ top: target, behavior: 'instant' });
    return Math.abs(scroller.scrollTop - target) < 1;
  }

  #dropRequest(): void {
    this.#requested = undefined;
  }

  #topOf(row: HTMLElement | undefined): number {
    const top = row ? (this.list.measureTop?.(row) ?? row.getBoundingClientRect().top) : 0;
    return top - this.view.top + this.view.scroller.scrollTop;
  }

  #findTarget({ key, parentKey, y, offsetY }: RowPosition): number | undefined {
    if (!isSet(key)) return y ?? undefined;
    const { rows, metadata } = this.list;
    const index = metadata.findIndex(
      (each) => equals(each.key, key) && (!isSet(parentKey) || equals(each.parentKey, parentKey)),
    );
    const row = rows[index];
    if (!row) return undefined;
    const offset = offsetY ?? 0;
    const target = this.#topOf(row) + offset;
    // An offset outside the row means that another list in the same scroller was at the top. That list may already have
    // scrolled further.
    const wasAtTop = offset >= 0 && offset <= row.offsetHeight;
    return wasAtTop ? target : Math.max(target, this.view.scroller.scrollTop);
  }

  #reportPosition(): void {
    // Hidden elements can't be scrolled, but return to their last position.
    if (this.#requested || this.view.scroller.clientHeight === 0) return;
    const { rows, metadata } = this.list;
    const y = this.view.scroller.scrollTop;
    const index = this.list.findRowAtTop(rows.length, (at) => this.#topOf(rows[at]), y) ?? -1;
    const row = metadata[index];
    const position = row ? { y, ...this.list.identify(row), offsetY: y - this.#topOf(rows[index]) } : { y };
    if (equals(position, this.#reported)) return;
    this.#reported = position;
    this.list.write(position);
  }
}
