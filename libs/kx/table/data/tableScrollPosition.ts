import { equals } from '../../kernel/keyUtils.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import type { TableHost } from '../host.ts';
import type { NewRows, ScrollPositionPart } from '../parts.ts';
import type { ScrollPosition } from '../tableOptions.ts';

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** Returns the last index whose place is at or before `position`. The places must be in ascending order. */
export function lastUntil(count: number, placeOf: (index: number) => number, position: number): number {
  let [from, to] = [0, count - 1];
  while (from < to) {
    const middle = Math.ceil((from + to) / 2);
    // Browsers round differently.
    if (placeOf(middle) <= position + 0.5) from = middle;
    else to = middle - 1;
  }
  return from;
}

/** User input that cancels scrolling to a requested position. */
const gestures = ['wheel', 'touchmove', 'pointerdown', 'keydown'];

/** Scrolls the table to the position that the application requests, and reports the current one. */
export class TableScrollPosition implements ScrollPositionPart {
  /** Position to scroll to as soon as enough rows are loaded. */
  #target: ScrollPosition | undefined;
  /** Whether the application requested the position, and not the table itself. */
  #isRequested = false;
  #resolveArrival: (() => void) | undefined;
  /** Set while the rows up to the position are being loaded. User input then cancels the scrolling. */
  #inputListeners: AbortController | undefined;
  /** Detects when a hidden table becomes visible. */
  #visibilityObserver: ResizeObserver | undefined;

  constructor(private readonly host: TableHost) {}

  attach(): void {
    const position = this.host.read('scrollPosition') ?? {};
    const { rowKey, rowIndex, columnKey, columnIndex, x, y } = position;
    this.#isRequested = [rowKey, rowIndex, columnKey, columnIndex].some(isSet) || Boolean(x || y);
    if (this.#isRequested) this.#target = position;
  }

  connect(resources: AbortSignal): void {
    resources.addEventListener('abort', () => {
      this.#stopObserving();
      this.#clearTarget();
    });
  }

  resume(): void {
    const target = this.#target;
    const { data, status, layout } = this.host.parts;
    if (data.isWaiting || status.isEmptyShown) return;
    if (layout.scroller.clientHeight === 0) {
      this.#resumeWhenShown(layout.scroller);
      return;
    }
    if (target && !this.#scrollTo(target) && data.hasMore) {
      this.#listenForInput();
      data.fillViewport(true);
      return;
    }
    this.#clearTarget();
    this.report();
  }

  async scrollToRequested(position: ScrollPosition | null | undefined): Promise<void> {
    if (!position || equals(position, this.#current)) return;
    this.#clearTarget();
    this.#target = position;
    this.#isRequested = true;
    const arrival = new Promise<void>((resolve) => {
      this.#resolveArrival = resolve;
    });
    await this.host.queue.add(() => this.getKeyToReach());
    await arrival;
  }

  async getKeyToReach(): Promise<unknown> {
    const target = this.#target;
    const { rowKey } = target ?? {};
    if (!isSet(rowKey)) return undefined;
    if (await this.#isInData(rowKey)) return rowKey;
    // Otherwise the table would load all rows to find one that doesn't exist.
    if (this.#target === target) this.#target = { ...target, rowKey: null };
    return undefined;
  }

  handleNewRows(kind: NewRows): void {
    const { host } = this;
    const position = host.read('scrollPosition');
    if (this.#isRequested || !position) return;
    const { selection, layout, editing } = host.parts;
    if (kind === 'otherPage') {
      if (layout.hasOwnScroller) this.#target = { ...position, rowKey: null, rowIndex: null, offsetY: 0, y: 0 };
      return;
    }
    const isSame = kind === 'same' || (kind === 'refreshed' && editing.row !== undefined);
    if (isSame || kind === 'others') {
      const isScrolled = Boolean(position.x || position.y);
      // If the data was replaced, returns only to a row with the same key.
      if (isScrolled && isSame) this.#target = position;
      else if (isScrolled && layout.hasOwnScroller) this.#target = { ...position, rowIndex: null, y: 0 };
      return;
    }
    const key = this.#canSearchKeys ? selection.anchorKey : undefined;
    const { rowIndex: _rowIndex, rowKey: _rowKey, ...others } = position;
    // If the selected row is no longer in the data, the table begins at its top.
    const vertical = { y: 0, ...(key !== undefined && selection.isRowSelected(key) && { rowKey: key }) };
    const horizontal = kind === 'sorted' ? {} : { x: 0, columnKey: null, columnIndex: 0, offsetX: 0 };
    const next = { ...others, ...(layout.hasOwnScroller ? vertical : {}), ...horizontal, offsetY: 0 };
    host.write({ scrollPosition: next });
    if (layout.hasOwnScroller) this.#target = next;
  }

  report(event?: Event): void {
    if (this.#target) return;
    const current = this.#current;
    if (equals(current, this.host.read('scrollPosition'))) return;
    this.host.write({ scrollPosition: current }, { event });
  }

  get #canSearchKeys(): boolean {
    const policy = this.host.read('scrollToKey');
    if (policy !== 'auto') return policy === 'always';
    // Searching for a row in slow data could take the user a long time.
    const { provider } = this.host.parts.data;
    return provider?.getCapability('fetchFirst')?.iterationSpeed === 'immediate';
  }

  async #isInData(key: unknown): Promise<boolean> {
    const { rows, parts, tasks } = this.host;
    if (rows.get(key) && this.host.read('scrollToKey') !== 'never') return true;
    const { provider } = parts.data;
    if (!this.#canSearchKeys || !provider) return false;
    const findKey = async () => (await provider.containsKeys({ keys: setOfKeys([key]) })).results.has(key);
    return tasks.run('is validating scroll position rowKey.', findKey).catch(() => false);
  }

  /** Scrolls to the position. Returns false if it isn't loaded yet. */
  #scrollTo({ rowKey, rowIndex, offsetY, columnKey, columnIndex, offsetX, x, y }: ScrollPosition): boolean {
    const { rows, columns, parts } = this.host;
    const { layout, data } = parts;
    const row = (isSet(rowKey) && rows.get(rowKey)) || (isSet(rowIndex) && rows.at(rowIndex)) || undefined;
    const isNotLoaded = !row && data.hasMore && (isSet(rowKey) || isSet(rowIndex));
    const indexOfKey = isSet(columnKey) ? columns.indexOf(columnKey) : -1;
    const start = layout.startOf(indexOfKey >= 0 ? indexOfKey : (columnIndex ?? -1));
    const { scrollHeight, clientHeight } = layout.scroller;
    const top = row ? layout.topOf(row.element) + (offsetY ?? 0) : y;
    const left = start === undefined ? x : start + (offsetX ?? 0);
    if (isNotLoaded || (data.hasMore && isSet(top) && top > scrollHeight - clientHeight)) return false;
    layout.scrollTo({ ...(isSet(left) && { x: Math.max(0, left) }), ...(isSet(top) && { y: Math.max(0, top) }) });
    return true;
  }

  /** Hidden elements can't be scrolled. */
  #resumeWhenShown(scroller: HTMLElement): void {
    this.#visibilityObserver ??= new ResizeObserver(() => {
      if (scroller.clientHeight === 0) return;
      this.#stopObserving();
      this.resume();
    });
    this.#visibilityObserver.observe(scroller);
  }

  #stopObserving(): void {
    this.#visibilityObserver?.disconnect();
    this.#visibilityObserver = undefined;
  }

  #listenForInput(): void {
    if (this.#inputListeners) return;
    this.#inputListeners = new AbortController();
    const options = { capture: true, passive: true, signal: this.#inputListeners.signal };
    for (const type of gestures) {
      this.host.parts.layout.scroller.addEventListener(type, () => this.#clearTarget(), options);
    }
  }

  #clearTarget(): void {
    this.#inputListeners?.abort();
    this.#resolveArrival?.();
    this.#inputListeners = undefined;
    this.#resolveArrival = undefined;
    this.#target = undefined;
    this.#isRequested = false;
  }

  get #current(): ScrollPosition {
    const { rows, columns, parts } = this.host;
    const { layout } = parts;
    const { scrollTop: y, scrollLeft: x } = layout;
    const topOf = (index: number) => layout.topOf(rows.at(index)?.element ?? this.host.table);
    const rowIndex = lastUntil(rows.length, topOf, y);
    const columnIndex = lastUntil(columns.all.length, (index) => layout.startOf(index) ?? 0, x);
    const [row, column] = [rows.at(rowIndex), columns.at(columnIndex)];
    return {
      x,
      y,
      ...(row && { rowIndex, rowKey: row.key, offsetY: y - topOf(rowIndex) }),
      ...(column && { columnIndex, columnKey: column.id, offsetX: x - (layout.startOf(columnIndex) ?? 0) }),
    };
  }
}
