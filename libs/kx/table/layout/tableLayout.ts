/*
 * Gathers update notices and turns them into one layout pass, which fits the column widths if the
 * notices call for it, records whether the content overflows, and then places the frozen columns,
 * the add row and the status. Scrolling takes a second path: scroll events are handled once per
 * animation frame, and a position the table set itself is remembered so that it isn't reported.
 * Both paths share a cached scroller, which is part of the table or an element outside it, and a
 * different one is picked up after a reset.
 */
import { findScroller } from '../../collections/common/scroller.ts';
import { ScrollerView } from '../../collections/common/scrollerView.ts';
import { trackRows } from '../../collections/common/scrollHold.ts';
import { holdTypedField } from '../../collections/common/typedField.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { LayoutPart, Overflow, Size, TableUpdate } from '../parts.ts';
import type { TableRow } from '../rows.ts';
import { ColumnLine } from './columnLine.ts';
import { ColumnResize } from './columnResize.ts';
import { ColumnWidths } from './columnWidths.ts';
import { FrozenColumns, type ScrollState } from './frozenColumns.ts';
import { toPixels } from './sizes.ts';

/** Updates after which the columns share the available width again. */
const fittingUpdates: readonly TableUpdate[] = [
  'refresh',
  'dataRefresh',
  'attached',
  'shown',
  'resize',
  'columnReorder',
];

/** Updates that don't affect the content of the columns. After any other update, the content is measured again. */
const resizingUpdates: readonly TableUpdate[] = ['resize', 'columnResize'];

/** Sizes a table whose header, footer and frozen columns stay in place while the rest scrolls. */
export class TableLayout implements LayoutPart {
  readonly #updates = new Set<TableUpdate>();
  readonly #widths: ColumnWidths;
  readonly #frozen: FrozenColumns;
  readonly #resize: ColumnResize;
  #scroller: HTMLElement | undefined;
  #view: ScrollerView | undefined;
  #scrollListeners = new AbortController();
  /**
   * Zero means that no frame is pending, so whoever cancels a frame must also set this back to
   * zero.
   */
  #animationFrame = 0;
  /** Position to which the table itself has scrolled, which isn't reported as scrolling by the user. */
  #ownPosition: { readonly top: number; readonly left: number } | undefined;
  /**
   * Result of the last refresh, which the next one compares with added or removed rows.
   */
  #overflows = { x: false, y: false };
  /**
   * Stays undefined until the first fit, and until then the table counts as resized.
   */
  #fittedSize: Size | undefined;
  readonly #dropLine: ColumnLine;

  constructor(private readonly host: TableHost) {
    this.#widths = new ColumnWidths(host);
    this.#frozen = new FrozenColumns(host, this.#widths);
    this.#resize = new ColumnResize(host, this.#widths);
    this.#dropLine = new ColumnLine(host, 'kx-table-column-drop-line');
  }

  attach(ended: AbortSignal): void {
    const { headerRow } = this.host.frame;
    const updateCursor = (event: PointerEvent) => {
      // During a drag the cursor is left alone, even when the pointer leaves the edge.
      if (!this.#resize.isRunning) headerRow.style.cursor = this.isOnResizeEdge(event) ? 'col-resize' : '';
    };
    headerRow.addEventListener('pointermove', updateCursor, { signal: ended });
    // A finger on the edge between two columns drags it, and must not scroll the page.
    const preventScroll = (event: TouchEvent) => {
      if (this.#resize.isRunning) event.preventDefault();
    };
    // Browsers ignore preventDefault in passive listeners, so this one has to be registered as not
    // passive.
    headerRow.addEventListener('touchmove', preventScroll, { passive: false, signal: ended });
    ended.addEventListener('abort', () => this.#resize.cancel());
  }

  connect(resources: AbortSignal): void {
    this.#listen();
    resources.addEventListener('abort', () => {
      this.#resize.cancel();
      this.#scrollListeners.abort();
      cancelAnimationFrame(this.#animationFrame);
      // Without this, the stale number would keep #handleScroll from requesting a frame after the
      // next connect.
      this.#animationFrame = 0;
    });
  }

  reset(): void {
    // Has to come before #listen, which looks up the scroller again to attach its listeners.
    this.#scroller = undefined;
    this.#listen();
  }

  get scroller(): HTMLElement {
    const { scroller } = this.host.read('scrollPolicyOptions') ?? {};
    const { root } = this.host;
    if (!this.#scroller) {
      const found = scroller ? findScroller(root, scroller) : root;
      // A search that ends at the root means that no outer element scrolls, so the table's own
      // scroller is used. The result is cached, and later changes to the options take effect after
      // a reset.
      this.#scroller = found === root ? this.#ownScroller : found;
    }
    return this.#scroller;
  }

  get hasOwnScroller(): boolean {
    return this.scroller === this.#ownScroller;
  }

  get scrollTop(): number {
    // Elastic scrolling can make the position negative for a moment.
    return Math.max(0, this.scroller.scrollTop);
  }

  get scrollLeft(): number {
    // Distance from the start edge: browsers count scrollLeft from zero downwards in right-to-left
    // text, so -120 becomes 120.
    return Math.abs(this.scroller.scrollLeft);
  }

  get canScroll(): { readonly x: boolean; readonly y: boolean } {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = this.scroller;
    return { x: scrollWidth > clientWidth, y: scrollHeight > clientHeight };
  }

  get isResized(): boolean {
    const { clientWidth, clientHeight } = this.host.root;
    return clientWidth !== this.#fittedSize?.width || clientHeight !== this.#fittedSize.height;
  }

  notify(update: TableUpdate): void {
    this.#updates.add(update);
  }

  refresh(isForced = false): void {
    const updates = this.#updates;
    if (updates.size === 0 && !isForced) return;
    const { root, parts, frame } = this.host;
    // The scroll bar may have appeared or disappeared with the rows, which changes the available width.
    const hasFilled = updates.has('rowsAdded') && !this.#overflows.y;
    const hasEmptied = updates.has('rowsRemoved') && this.#overflows.y;
    // One update outside the list is enough: "resize" with "rowsAdded" clears the cache, while
    // "resize" alone keeps it. A forced refresh without updates keeps it too.
    if ([...updates].some((update) => !resizingUpdates.includes(update))) this.#widths.clearCache();
    if (isForced || hasFilled || hasEmptied || fittingUpdates.some((update) => updates.has(update))) {
      this.#placeHeaderAndFooter();
      this.#fit();
    }
    updates.clear();
    const { clientWidth, clientHeight } = frame.scroller;
    // The tolerance of one pixel absorbs rounding: a table of 801 pixels in a scroller of 800
    // doesn't overflow, one of 802 does. With an external scroller, y stays false in the newer
    // layout.
    this.#overflows = this.#isOlderLayout
      ? this.canScroll
      : {
          x: frame.table.offsetWidth > clientWidth + 1,
          y: this.hasOwnScroller && frame.table.offsetHeight > clientHeight + 1,
        };
    root.classList.toggle(tableClass.scrollHorizontal, this.#overflows.x);
    root.classList.toggle(tableClass.scrollVertical, this.#overflows.y);
    // In the older layout, the table body scrolls. Keys can only scroll it if it can get the focus.
    if (this.#isOlderLayout) frame.body.tabIndex = this.#overflows.x || this.#overflows.y ? 0 : -1;
    this.#frozen.place(this.#scrollState);
    this.placeAddRow();
    parts.status.place();
  }

  /**
   * Fits the columns, and then restores the scroll position: the table may be too small for it during measuring, and
   * rows are higher in narrow tables.
   */
  #fit(): void {
    const fit = () => this.#widths.fit(this.#isOlderLayout ? this.#ownScroller : this.host.frame.scroller);
    if (this.#fittedSize) {
      const { scrollLeft: x } = this;
      this.keepScrollPosition(fit);
      // keepScrollPosition corrects the vertical position only. The horizontal one is set again if
      // the browser reduced it while the table was narrower.
      if (this.scrollLeft !== x) this.scrollTo({ x });
    } else {
      // There is no scroll position yet, and reading it would make the browser lay out all rows once more.
      fit();
    }
    const { clientWidth: width, clientHeight: height } = this.host.root;
    // Measured after fitting, so that isResized compares with the size this fit led to.
    this.#fittedSize = { width, height };
  }

  prepare(rows: readonly TableRow[]): void {
    this.#frozen.prepare(rows);
  }

  placeAddRow(): void {
    const { element } = this.host.parts.addRow;
    if (!element) return;
    // Below the header and any covered strip of an external scroller: a header of 40 pixels and an
    // offset of 10 give 50px.
    element.style.insetBlockStart = `${this.#covered.top + this.#offsetOf('scrollerOffsetTop')}px`;
  }

  scrollTo({ x, y }: { readonly x?: number; readonly y?: number }): void {
    const { scroller } = this;
    // Callers pass x as a distance from the start edge, so 120 has to become -120 in right-to-left
    // text.
    const sign = getReadingDirection() === 'rtl' ? -1 : 1;
    scroller.scrollTo({
      ...(x !== undefined && { left: x * sign }),
      ...(y !== undefined && { top: y }),
      behavior: 'instant',
    });
    // Reads the position back instead of storing the requested one, because the browser limits it:
    // a request for 500 may end at 300. #handleScroll compares with the real value.
    this.#ownPosition = { top: this.scrollTop, left: this.scrollLeft };
    this.#handleNewPosition();
  }

  scrollBy(distance: number): void {
    // The distance is in window pixels and the scroll position in the scroller's own: at a zoom of
    // 1.5, a distance of 30 scrolls by 20.
    this.scrollTo({ y: this.scrollTop + distance / this.#scrollerAndView.view.zoom });
  }

  keepScrollPosition(change: () => void): void {
    // Both holds must be taken before the change, since they remember the state to return to. The
    // rows are put back first, then the typed field.
    const showTypedField = holdTypedField(this.host.frame.body);
    const showVisibleRows = this.holdVisibleRows();
    change();
    showVisibleRows();
    showTypedField();
  }

  /**
   * Remembers where the visible rows are and returns a function that scrolls them back there after
   * a change. Rows whose keys are in "moving" aren't used as a reference, as following them would
   * drag the view along.
   */
  holdVisibleRows(moving?: ReadonlySet<unknown>): () => void {
    const { scrollTop } = this;
    const { view } = this.#scrollerAndView;
    const edge = this.#topEdge;
    const isVisible = ({ element }: TableRow) => element.getBoundingClientRect().bottom > edge;
    // At the very top nothing is held, so the search finds no row and the returned function does
    // nothing.
    const all = scrollTop > 0 ? this.host.rows.all : [];
    const from = all.findIndex(isVisible);
    if (from < 0) return () => {};
    const elements = all
      .slice(from)
      .filter(({ key }) => !moving?.has(key))
      .map(({ element }) => element);
    // A removed element reports a rectangle of zeros, which would pass for a real position, hence
    // undefined.
    const topOf = (element: HTMLElement) => (element.isConnected ? element.getBoundingClientRect().top : undefined);
    const [first] = elements;
    const place = (first && topOf(first)) ?? 0;
    // At the start of a table in a longer page, new rows become visible.
    const findDistance =
      from === 0 && place > edge - 1 ? () => view.movedSince(scrollTop) : trackRows(view, elements, topOf);
    // If all visible rows were removed, the next one takes their place, unless the same change has added others there.
    const findDistanceOfNext = () => {
      const next = elements.find((element) => element.isConnected);
      // If the removed row was at 100 and the next remaining one is now at 140, the distance is
      // 40, and scrolling by it brings that row to 100. With no row left, the distance is 0.
      return moving ? view.movedSince(scrollTop) : ((next && topOf(next)) ?? place) - place;
    };
    return () => {
      // A distance of 0 is a valid answer and doesn't lead to the fallback.
      const distance = findDistance() ?? findDistanceOfNext();
      if (distance !== 0) this.scrollBy(distance);
    };
  }

  get visibleRange(): { readonly top: number; readonly bottom: number } {
    return { top: this.#topEdge, bottom: this.#bottomEdge };
  }

  overflowOfRow(row: HTMLElement): Overflow {
    const { top, bottom } = row.getBoundingClientRect();
    // Positive values are the hidden pixels on that side: with the top edge at 100, a row that
    // starts at 80 gives a start of 20. Negative values are spare room.
    return { start: this.#topEdge - top, end: bottom - this.#bottomEdge };
  }

  overflowOfColumn(column: number): Overflow {
    const { frame, rows } = this.host;
    const [row] = rows.all;
    // Without a header cell, the cell in the first row gives the same horizontal position.
    const cell = frame.headerCell(column) ?? (row && frame.cell(row, column));
    // Negative on both sides, so a column without any cell counts as fully in view.
    if (!cell) return { start: -1, end: -1 };
    const { left, right } = cell.getBoundingClientRect();
    const { scroller } = this;
    const edge = scroller.getBoundingClientRect();
    // clientLeft and clientWidth leave out borders and scroll bars, which the bounding rectangle
    // includes.
    const [from, to] = [edge.left + scroller.clientLeft, edge.left + scroller.clientLeft + scroller.clientWidth];
    const start = this.#frozen.coverBeside(column, 'start') + this.#offsetOf('scrollerOffsetStart');
    const end = this.#frozen.coverBeside(column, 'end') + this.#offsetOf('scrollerOffsetEnd');
    // The start is on the right in right-to-left text. From left to right, a cell at 30 with a
    // cover of 50 and a scroller that begins at 0 has 20 hidden pixels at its start.
    return getReadingDirection() === 'rtl'
      ? { start: right + start - to, end: from + end - left }
      : { start: from + start - left, end: right + end - to };
  }

  topOf(row: HTMLElement): number {
    // The scroll position that brings the row to the top edge: a row at 300 with the edge at 100
    // and a scrollTop of 50 gives 250.
    return row.getBoundingClientRect().top - this.#topEdge + this.scrollTop;
  }

  startOf(column: number): number | undefined {
    if (column < 0 || column >= this.host.columns.all.length) return undefined;
    let start = 0;
    for (let index = 0; index < column; index++) start += this.#widths.of(index);
    // Subtracts the cover beside the column, except for the selector's width, which the sum above
    // doesn't contain. Preceding widths of 200, a cover of 140 and a selector of 40 give 100.
    return start - (this.#frozen.coverBeside(column, 'start') - this.#widths.selectorWidth);
  }

  isColumnVisible(column: number): boolean {
    return this.widthOf(column) > 0;
  }

  widthOf(column: number): number {
    // A width of 0 falls back to the rendered header cell, so 0 is returned only if that has no
    // width either.
    return this.#widths.of(column) || (this.host.frame.headerCell(column)?.offsetWidth ?? 0);
  }

  setWidths(widths: ReadonlyMap<number, number>, event?: Event): void {
    const { columns, write, read, queue } = this.host;
    // The minimum wins over a smaller request: 30 with a minimum of 48 gives 48.
    const limitWidth = (index: number, width: number) => Math.round(Math.max(width, this.#widths.minimumOf(index)));
    const next = new Map([...widths].map(([index, width]) => [index, limitWidth(index, width)]));
    const definitions = (read('columns') ?? []).map((definition, index) => {
      const width = next.get(index);
      return width === undefined ? definition : { ...definition, width };
    });
    write({ columns: definitions }, { event, writesBack: true });
    columns.reload();
    this.#widths.preview(next);
    this.notify('columnResize');
    void queue.add(() => {});
  }

  async openWidthForm(column: number): Promise<void> {
    const { askForWidth } = await import('./widthForm.ts');
    const width = await askForWidth(this.host, column, this.widthOf(column));
    // "resize" is among the fitting updates and "columnResize" isn't, so this notice is what makes
    // the next refresh fit the columns.
    if (width !== undefined) {
      // The other columns adapt to the difference.
      this.notify('resize');
      this.setWidths(new Map([[column, width]]));
    }
    // Runs whether or not a width was chosen.
    this.host.parts.active.focus();
  }

  isOnResizeEdge(event: PointerEvent | MouseEvent): boolean {
    return this.#resize.find(event) !== undefined;
  }

  startResize(event: PointerEvent): boolean {
    return this.#resize.start(event, (widths, last) => this.setWidths(widths, last));
  }

  showColumnDrop(column: number, side: 'before' | 'after'): void {
    const { frame } = this.host;
    const cell = frame.headerCell(column) ?? frame.headerRow;
    if (this.#isOlderLayout) {
      // Removes the mark from the previous cell, since the classes would otherwise pile up as the
      // pointer moves on.
      this.hideColumnDrop();
      cell.classList.add(side === 'before' ? tableClass.dropBeforeColumn : tableClass.dropAfterColumn);
      return;
    }
    const { left, right } = cell.getBoundingClientRect();
    // "before" is the left edge from left to right and the right edge from right to left. "after"
    // is the opposite.
    this.#dropLine.show((side === 'before') === (getReadingDirection() !== 'rtl') ? left : right);
  }

  hideColumnDrop(): void {
    this.#dropLine.hide();
    if (!this.#isOlderLayout) return;
    const classes = [tableClass.dropBeforeColumn, tableClass.dropAfterColumn];
    const { headerRow } = this.host.frame;
    // Includes the row itself, which showColumnDrop marks when the column has no header cell.
    for (const cell of [headerRow, ...headerRow.cells]) cell.classList.remove(...classes);
  }

  /** In the older layout, the rows scroll between the header and the footer, not under them. */
  get #isOlderLayout(): boolean {
    return this.host.theme.layout === 'legacy';
  }

  get #ownScroller(): HTMLElement {
    const { scroller, body } = this.host.frame;
    return this.#isOlderLayout ? body : scroller;
  }

  /** Heights by which the header and footer cover the scroller, in pixels. */
  get #covered(): { readonly top: number; readonly bottom: number } {
    const { hasHeader, hasFooter, header, footer } = this.host.frame;
    // In the older layout with its own scroller, the header and footer lie outside the scrolling
    // body and cover nothing.
    const coversRows = !this.#isOlderLayout || !this.hasOwnScroller;
    return {
      top: coversRows && hasHeader ? header.offsetHeight : 0,
      bottom: coversRows && hasFooter ? footer.offsetHeight : 0,
    };
  }

  /** Top edge of the visible rows, in window coordinates. */
  get #topEdge(): number {
    const addRow = this.host.parts.addRow.element?.offsetHeight ?? 0;
    const { view } = this.#scrollerAndView;
    // Heights and offsets are scaled into window pixels: a view at 100 with a header of 40 and a
    // zoom of 1.5 has its edge at 160.
    return view.top + (this.#covered.top + addRow + this.#offsetOf('scrollerOffsetTop')) * view.zoom;
  }

  get #bottomEdge(): number {
    const { view } = this.#scrollerAndView;
    return view.bottom - (this.#covered.bottom + this.#offsetOf('scrollerOffsetBottom')) * view.zoom;
  }

  get #scrollerAndView(): { readonly scroller: HTMLElement; readonly view: ScrollerView } {
    const { scroller } = this;
    // Keeps one view per scroller, and replaces it as soon as the scroller is a different element.
    if (this.#view?.scroller !== scroller) this.#view = new ScrollerView(scroller);
    return { scroller, view: this.#view };
  }

  get #scrollState(): ScrollState {
    const { scrollWidth, clientWidth } = this.scroller;
    // The distance left to the end: a scrollWidth of 1000, a clientWidth of 600 and a position of
    // 150 leave 250.
    return {
      left: this.scrollLeft,
      remaining: scrollWidth - clientWidth - this.scrollLeft,
      start: this.#offsetOf('scrollerOffsetStart'),
      end: this.#offsetOf('scrollerOffsetEnd'),
    };
  }

  #offsetOf(name: 'scrollerOffsetTop' | 'scrollerOffsetBottom' | 'scrollerOffsetStart' | 'scrollerOffsetEnd'): number {
    // The offsets describe covered edges of an external scroller and don't apply to the table's
    // own.
    if (this.hasOwnScroller) return 0;
    return toPixels(this.host.read('scrollPolicyOptions')?.[name], this.host.table) ?? 0;
  }

  /** Keeps the header and footer out of the covered edges of an external scroller. */
  #placeHeaderAndFooter(): void {
    const { root, frame } = this.host;
    root.classList.toggle(tableClass.externalScroll, !this.hasOwnScroller);
    // An empty string removes the inline value left from an earlier external scroller.
    frame.header.style.insetBlockStart = this.hasOwnScroller ? '' : `${this.#offsetOf('scrollerOffsetTop')}px`;
    frame.footer.style.insetBlockEnd = this.hasOwnScroller ? '' : `${this.#offsetOf('scrollerOffsetBottom')}px`;
  }

  #listen(): void {
    // Drops the listeners of the previous scroller, which would otherwise go on reporting after a
    // reset.
    this.#scrollListeners.abort();
    this.#scrollListeners = new AbortController();
    const { signal } = this.#scrollListeners;
    this.#scrollerAndView.view.eventTarget.addEventListener('scroll', (event) => this.#handleScroll(event), {
      passive: true,
      signal,
    });
    if (!this.#isOlderLayout) return;
    // The browser may scroll these sections when the focus moves.
    for (const section of [this.host.frame.header, this.host.frame.footer]) {
      // The body follows the section, and scrollTo then aligns the header and footer with it.
      section.addEventListener('scroll', () => this.scrollTo({ x: Math.abs(section.scrollLeft) }), { signal });
    }
  }

  #handleScroll(event: Event): void {
    // Further events before the frame runs are skipped, so the first one is what gets reported.
    this.#animationFrame ||= requestAnimationFrame(() => {
      this.#animationFrame = 0;
      const ownPosition = this.#ownPosition;
      // Cleared after one use, so that a user who later scrolls to the same place is still
      // reported.
      this.#ownPosition = undefined;
      this.#handleNewPosition();
      const isOwnPosition =
        ownPosition &&
        Math.abs(ownPosition.top - this.scrollTop) < 1 &&
        Math.abs(ownPosition.left - this.scrollLeft) < 1;
      if (!isOwnPosition) this.host.parts.scrollPosition.report(event);
    });
  }

  #handleNewPosition(): void {
    this.#frozen.updateEdges(this.#scrollState);
    if (!this.#isOlderLayout || !this.hasOwnScroller) return;
    const { header, footer } = this.host.frame;
    // Copies the raw value with its sign, which suits both reading directions.
    for (const section of [header, footer]) section.scrollLeft = this.scroller.scrollLeft;
  }
}
