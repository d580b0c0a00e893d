import { Context } from '../../kernel/busy/context.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { ItemMetadata } from '../../providers/contract.ts';
import type { ScrollerView } from './scrollerView.ts';

/** How far a collection is scrolled, and where that is among its rows. */
export interface RowPosition {
  readonly y?: number | null;
  readonly key?: unknown;
  readonly offsetY?: number | null;
  /** Only in trees. */
  readonly parentKey?: unknown;
}

export interface ScrolledList {
  readonly rows: readonly HTMLElement[];
  /** Of the same rows. */
  readonly metadata: readonly ItemMetadata[];
  /** Tells where the user is now. */
  write(position: RowPosition): void;
  /** Undefined without rows. `topOf` tells where one begins. */
  findRowAtTop(count: number, topOf: (index: number) => number, y: number): number | undefined;
  /** From the upper edge of the window, where that can't be told by how a row looks because it moves. */
  measureTop?(row: HTMLElement): number;
  /** Names a row in a position. */
  identify(row: ItemMetadata): Pick<RowPosition, 'key' | 'parentKey'>;
}

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** Tells which row stands at the top, and finds that place again. */
export class RowScroll {
  #frame = 0;
  /** What the list told last, which is no wish of the page. */
  #told: RowPosition | undefined;
  /** Where the list is to go as soon as there are enough rows. */
  #wanted: RowPosition | undefined;

  constructor(
    private readonly list: ScrolledList,
    private readonly view: ScrollerView,
    position: RowPosition | null | undefined,
  ) {
    if (position && (isSet(position.key) || position.y)) this.#wanted = position;
  }

  /** The row without which the place can't be found. */
  get keyToReach(): unknown {
    return this.#wanted?.key ?? undefined;
  }

  /** Follows the user until the signal aborts. `onMove` is called at most once a frame. */
  listen(signal: AbortSignal, onMove: () => void): void {
    const { eventTarget } = this.view;
    const update = () => {
      this.#frame ||= requestAnimationFrame(() => {
        this.#frame = 0;
        this.#tell();
        onMove();
      });
    };
    eventTarget.addEventListener('scroll', update, { passive: true, signal });
    // Users who move by themselves are not taken elsewhere.
    for (const type of ['wheel', 'touchmove', 'keydown']) {
      eventTarget.addEventListener(type, () => this.#stop(), { passive: true, signal });
    }
    signal.addEventListener('abort', () => cancelAnimationFrame(this.#frame));
  }

  /** Takes over what the page wrote. */
  follow(position: RowPosition | null | undefined): void {
    if (!position || equals(position, this.#told)) return;
    this.#wanted = position;
    this.resume(false);
  }

  /** Goes to the place that the page wants, as far as there are rows. Without `hasMore` it stays where it gets to. */
  resume(hasMore: boolean): void {
    const wanted = this.#wanted;
    if (wanted && (this.#go(wanted) || !hasMore)) void this.#goOnceDrawn(wanted);
  }

  /** Rows are lower until what the page puts into them is complete, and not every browser keeps those below in their places. */
  async #goOnceDrawn(wanted: RowPosition): Promise<void> {
    const [row] = this.list.rows;
    if (row) await Context.getContext(row).getBusyContext().whenReady();
    if (this.#wanted !== wanted) return;
    this.#go(wanted);
    this.#stop();
  }

  /** Returns whether it got there. */
  #go(wanted: RowPosition): boolean {
    const { scroller } = this.view;
    const target = this.#findTarget(wanted);
    if (target === undefined) return false;
    scroller.scrollTo({ top: target, behavior: 'instant' });
    return Math.abs(scroller.scrollTop - target) < 1;
  }

  #stop(): void {
    this.#wanted = undefined;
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
    // Another list in the same scroller may know better, when this one was not where the user was.
    const wasAtTop = offset >= 0 && offset <= row.offsetHeight;
    return wasAtTop ? target : Math.max(target, this.view.scroller.scrollTop);
  }

  #tell(): void {
    if (this.#wanted) return;
    const { rows, metadata } = this.list;
    const y = this.view.scroller.scrollTop;
    const index = this.list.findRowAtTop(rows.length, (at) => this.#topOf(rows[at]), y) ?? -1;
    const row = metadata[index];
    const position = row ? { y, ...this.list.identify(row), offsetY: y - this.#topOf(rows[index]) } : { y };
    if (equals(position, this.#told)) return;
    this.#told = position;
    this.list.write(position);
  }
}
