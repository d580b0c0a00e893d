import { findScroller } from '../../collections/common/scroller.ts';
import type { TableHost } from '../host.ts';
import type { LayoutPart, Overflow, TableUpdate } from '../parts.ts';

/** Sizes a table whose header, footer and frozen columns stay while the rest scrolls. */
export class TableLayout implements LayoutPart {
  readonly #updates = new Set<TableUpdate>();

  constructor(private readonly host: TableHost) {}

  get scroller(): HTMLElement {
    const { scroller } = this.host.read('scrollPolicyOptions') ?? {};
    return scroller ? findScroller(this.host.root, scroller) : this.host.frame.scroller;
  }

  get hasOwnScroller(): boolean {
    return this.scroller === this.host.frame.scroller;
  }

  get scrollTop(): number {
    return this.scroller.scrollTop;
  }

  get scrollLeft(): number {
    return Math.abs(this.scroller.scrollLeft);
  }

  get canScroll(): { readonly x: boolean; readonly y: boolean } {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = this.scroller;
    return { x: scrollWidth > clientWidth, y: scrollHeight > clientHeight };
  }

  notify(update: TableUpdate): void {
    this.#updates.add(update);
  }

  refresh(): void {
    this.#updates.clear();
  }

  prepare(): void {}

  placeAddRow(): void {}

  scrollTo({ x, y }: { readonly x?: number; readonly y?: number }): void {
    if (x !== undefined) this.scroller.scrollLeft = x;
    if (y !== undefined) this.scroller.scrollTop = y;
  }

  keepPlace(change: () => void): void {
    change();
  }

  overflowOfRow(): Overflow {
    return { start: -1, end: -1 };
  }

  overflowOfColumn(): Overflow {
    return { start: -1, end: -1 };
  }

  topOf(row: HTMLElement): number {
    return row.offsetTop;
  }

  startOf(column: number): number | undefined {
    return this.host.frame.headerCell(column)?.offsetLeft;
  }

  isColumnVisible(column: number): boolean {
    return this.widthOf(column) > 0;
  }

  widthOf(column: number): number {
    return this.host.frame.headerCell(column)?.offsetWidth ?? 0;
  }

  setWidths(): void {}

  isOnResizeEdge(): boolean {
    return false;
  }

  startResize(): boolean {
    return false;
  }

  showColumnDrop(): void {}

  hideColumnDrop(): void {}
}
