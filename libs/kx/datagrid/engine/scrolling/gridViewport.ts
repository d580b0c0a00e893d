import { holdTypedField } from '../../../collections/common/typedField.ts';
import { rememberItems } from '../../../kernel/dom/clickPressedItem.ts';
import { compareValues } from '../../../kernel/equality.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import { Logger } from '../../../kernel/logger.ts';
import type { GridAxis, GridPlace, GridRange } from '../../../providers/gridContract.ts';
import { findIndexes, isSet, stillExists } from '../active/findByKeys.ts';
import type { GridBlocks } from '../drawing/gridBlocks.ts';
import { prepareRowMotion } from '../drawing/rowMotion.ts';
import type { GridHost } from '../host.ts';
import type { ReloadStart, ViewportPart } from '../parts.ts';
import { Anchor } from './anchor.ts';
import { AutoScroll } from './autoScroll.ts';
import { type Block, fetchBlock } from './fetches.ts';
import { Scroller } from './scroller.ts';
import { describePosition, findMove, findStartPlace, keepAtStart } from './scrollPositions.ts';
import {
  findMissing,
  findRangeToKeep,
  isInvisible,
  isStillWanted,
  requestAllAgain,
  type VisibleSpans,
  type WantedBlock,
} from './wantedBlocks.ts';

/** Maximum number of rows and of columns in a grid that never removes any from the document. */
const defaultMaximumCount = 500;

/** Maximum number of consecutive outdated responses to drop. The next one is shown until a current one arrives. */
const maxOutdatedResponses = 3;

interface Renewal extends ReloadStart {
  /** Previous position of the requested row, in pixels. The row stays where the user saw it. */
  readonly previousTop?: number | undefined;
}

/**
 * Shows the part of the data to which the user scrolls, and fetches it.
 *
 * While a request is in flight, the user may scroll on and the data may change. Four fields decide what happens to the
 * response:
 *
 * - `#run` is a new object after each `start` and `invalidate`. Responses to an earlier run are dropped, and everything
 *   that waited for them stops.
 * - `#revision` is a new object after each change of the data. Responses to requests from before the change may lack
 *   it. They are dropped, and `#fill` asks again.
 * - `#outdatedCount` counts consecutive outdated responses. After `maxOutdatedResponses` of them, the next one is
 *   drawn although it's outdated, unless the user is editing a cell. Otherwise, data that changes every second would
 *   never appear. A grid in which the user sees no cells draws any response.
 * - `#renewal` is set while the drawn cells are outdated: after `reload` and `refresh`, and after an outdated response
 *   was drawn. The next request then fetches everything in view, to replace the drawn cells instead of adding missing
 *   ones. With `canWait`, it waits until the user has finished editing. Drawing the response clears the field.
 */
export class GridViewport implements ViewportPart {
  readonly #scroller: Scroller;
  /** Axes on which fetching more data has failed. */
  readonly #stopped = { row: false, column: false };
  #filling: Promise<void> | undefined;
  #shouldFillAgain = false;
  /** Set while the drawn cells are outdated. */
  #renewal: Renewal | undefined;
  /** Changes with each start. Responses to an earlier run are dropped. */
  #run = {};
  #isStarting = false;
  #starting: Promise<void> | undefined;
  #refreshing: Promise<void> | undefined;
  #shouldRefreshAgain = false;
  #shouldStartAtTop = false;
  /** Whether the grid can continue with its current cells, even after it was hidden. */
  #isWhole = false;
  /** Changes with the data. Responses to earlier requests may be outdated. */
  #revision = {};
  /** Number of consecutive outdated responses. */
  #outdatedCount = 0;
  #animationFrame = 0;
  readonly #autoScroll: AutoScroll;
  /** Last position that the grid wrote or scrolled to, to recognize new requests by the application. */
  #lastPosition: unknown;

  constructor(
    private readonly host: GridHost,
    private readonly blocks: GridBlocks,
  ) {
    this.#scroller = new Scroller(host, blocks);
    this.#autoScroll = new AutoScroll(host);
  }

  get top(): number {
    return this.#scroller.position.top;
  }

  get left(): number {
    return this.#scroller.position.left;
  }

  get width(): number {
    return this.#scroller.view.column;
  }

  get height(): number {
    return this.#scroller.view.row;
  }

  get isVirtual(): boolean {
    const { hasRandomAccess, read } = this.host;
    const policy = read('scrollPolicy');
    return policy === 'scroll' || (policy !== 'loadMoreOnScroll' && hasRandomAccess);
  }

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    databody.addEventListener('scroll', (event) => this.#handleScroll(event), { passive: true, signal: ended });
    ended.addEventListener('abort', () => cancelAnimationFrame(this.#animationFrame));
  }

  start(): Promise<void> {
    const starting = this.#start().finally(() => {
      if (this.#starting === starting) this.#starting = undefined;
    });
    this.#starting = starting;
    return starting;
  }

  async #start(): Promise<void> {
    const { host } = this;
    const run = {};
    this.updatePosition();
    this.#run = run;
    this.#isWhole = false;
    this.#filling = undefined;
    this.#renewal = undefined;
    this.#allowFetching();
    host.parts.selection.rememberRows();
    rememberItems(host.frame.databody);
    this.blocks.clear();
    const { source } = host;
    for (const axis of ['row', 'column'] as const) {
      const window = host.windows[axis];
      window.jump(0);
      window.isGuessed = true;
      window.isGrowing = !this.isVirtual;
      window.limitCount(Number.POSITIVE_INFINITY);
      window.maxCount = this.#getMaximumCount(axis);
      window.count = source?.getCount(axis) ?? 0;
    }
    this.#scroller.reset();
    host.parts.status.showEmpty(source === undefined);
    host.parts.status.showLimit(undefined);
    this.resize();
    if (!source) {
      this.#isWhole = this.height > 0;
      host.parts.texts.summarize();
      return;
    }
    const requested = host.read('scrollPosition');
    const position = keepAtStart(requested ?? {});
    this.#isStarting = true;
    const start = this.isVirtual ? await findStartPlace(host, position) : { row: 0, column: 0 };
    if (run !== this.#run) return;
    await this.#load(requestAllAgain(this.#visibleSpans, start));
    if (run !== this.#run) return;
    this.#isStarting = false;
    this.#isWhole = this.height > 0;
    // The browser may still be at the user's previous position.
    this.scrollTo({ top: host.windows.row.positionOf(start.row), left: host.windows.column.positionOf(start.column) });
    await this.fill();
    if (run === this.#run) await this.#autoScroll.scrollToOption(position);
    if (run === this.#run) await this.#followTypedCell();
    if (run !== this.#run) return;
    this.#lastPosition = requested;
    // If the position contained the index of a row, that row may have another index now.
    if (isSet(requested?.rowIndex)) this.updatePosition();
    host.parts.active.restore();
  }

  get isRefreshing(): boolean {
    return this.#refreshing !== undefined || this.#renewal?.isRefresh === true;
  }

  refresh({ isOtherPage = false } = {}): Promise<void> {
    this.#shouldRefreshAgain = true;
    this.#shouldStartAtTop ||= isOtherPage;
    this.#refreshing ??= this.#refresh().finally(() => {
      this.#refreshing = undefined;
    });
    return this.#refreshing;
  }

  /** Data that is refreshed faster than it arrives would never appear, so one refresh ends before the next begins. */
  async #refresh(): Promise<void> {
    const { host } = this;
    while (this.#shouldRefreshAgain) {
      while (this.#starting) await this.#starting;
      this.#shouldRefreshAgain = false;
      if (host.cells.size === 0) {
        this.#shouldStartAtTop = false;
        await this.start();
      } else await this.#replaceCells();
    }
  }

  async #replaceCells(): Promise<void> {
    const { host } = this;
    const { windows } = host;
    const run = this.#run;
    const move = await findMove(host);
    if (run !== this.#run) return;
    for (const axis of ['row', 'column'] as const) windows[axis].limitCount(Number.POSITIVE_INFINITY);
    const movedPlace = move && { row: move.to, previousTop: windows.row.positionOf(move.from) };
    const place = this.#shouldStartAtTop ? { row: 0, previousTop: undefined } : movedPlace;
    this.#shouldStartAtTop = false;
    this.#renewal = { ...this.#renewal, isRefresh: true, ...place };
    await this.reload({ canWait: true });
    if (run === this.#run) this.updatePosition();
  }

  async applyScrollPosition(): Promise<void> {
    const position = this.host.read('scrollPosition');
    if (!position) return;
    await this.host.tasks.run('scrolling to another position', () => this.#autoScroll.scrollToOption(position));
    if (position === this.host.read('scrollPosition')) this.#reportPosition();
  }

  continueAfterResize({ wasHidden }: { readonly wasHidden: boolean }): boolean {
    if (!this.#isWhole) return this.#isStarting;
    this.resize();
    // Browsers reset the scroll position of elements that move in the document.
    if (wasHidden) this.scrollTo({});
    else void this.fill();
    return true;
  }

  invalidate(): void {
    // Responses in flight are outdated, too.
    this.#run = {};
    this.#isStarting = false;
    this.#isWhole = false;
  }

  get isFilling(): boolean {
    return this.#filling !== undefined;
  }

  fill(): Promise<void> {
    this.#shouldFillAgain = true;
    this.#filling ??= this.#fill(this.#run);
    return this.#filling;
  }

  async refill(): Promise<void> {
    this.#revision = {};
    // Removes distant cells first, so that only inserted rows and columns near the visible area are fetched.
    this.#trim();
    await this.fill();
    await this.#followTypedCell();
    if (!this.#isStarting) this.updatePosition();
  }

  async reload(from: ReloadStart = {}): Promise<void> {
    const { row, column } = this.host.windows;
    const isEmpty = row.length === 0 || column.length === 0;
    this.#revision = {};
    if (!isEmpty) this.#renewal = { ...this.#renewal, canWait: false, ...from };
    if (!isEmpty) await this.fill();
    else if (!this.#isStarting) await this.start();
    await this.#followTypedCell();
  }

  /**
   * Scrolls to the cell in which the user is typing if its row has moved out of view. Removes the cell if its row was
   * deleted.
   */
  async #followTypedCell(): Promise<void> {
    const { blocks } = this;
    const cell = blocks.removedTypedCell;
    // A start in progress may still draw the cell.
    if (!cell || this.#isStarting) return;
    const revision = this.#revision;
    // After another change, this function is called again.
    const isCurrent = () => cell === blocks.removedTypedCell && revision === this.#revision;
    const { row = -1, column = -1 } = (await findIndexes(this.host, cell.keys)) ?? {};
    if (isCurrent() && row >= 0) await this.#autoScroll.reveal({ row, column });
    // If the row is on another page now, the cell stays until the user leaves it.
    else if (isCurrent() && (await stillExists(this.host, cell.keys.row))) return;
    if (!isCurrent()) return;
    const { editing } = this.host.parts;
    if (editing.keys && equals(editing.keys, cell.keys)) editing.abandon({ isDeleted: true });
    blocks.dropTypedCell();
  }

  scrollTo({ left = this.left, top = this.top }: { readonly left?: number; readonly top?: number }): void {
    this.#scroller.goTo({ left, top });
    void this.fill();
  }

  turnPage(by: 1 | -1): boolean {
    const { top, height } = this;
    this.#autoScroll.stop();
    this.scrollTo({ top: top + by * Math.max(height / 2, height - this.host.windows.row.average) });
    return this.top !== top;
  }

  async reveal(place: GridPlace<number>): Promise<void> {
    // During the start, there is nothing to scroll to yet.
    while (this.#starting) await this.#starting;
    await this.#autoScroll.reveal(place);
  }

  resize(): void {
    this.#scroller.measure();
    // Cells that are drawn while the grid is hidden can't be measured.
    if (this.height === 0) this.#isWhole = false;
  }

  #handleScroll(event: Event): void {
    // Only the browser scrolls an empty or hidden grid, not the user.
    if (this.#isStarting || this.host.root.clientHeight === 0) return;
    if (this.#scroller.handleScroll()) this.#autoScroll.stop();
    this.#animationFrame ||= requestAnimationFrame(() => {
      this.#animationFrame = 0;
      this.host.emit('scroll', null, { scrollX: this.left, scrollY: this.top });
      void this.fill().then(() => this.#reportPosition(event));
    });
  }

  holdUsedControl(): () => void {
    const { databody } = this.host.frame;
    const showUsedControl = holdTypedField(databody);
    return () => {
      const { scrollTop } = databody;
      showUsedControl();
      // The browser reports the new position later, but the rows move to their new places from there.
      if (databody.scrollTop !== scrollTop) this.#scroller.handleScroll();
    };
  }

  updatePosition(): void {
    const { host } = this;
    const isCurrent = this.#lastPosition === host.read('scrollPosition');
    if (isCurrent && this.#isWhole && host.cells.size > 0) this.#reportPosition();
  }

  #reportPosition(event?: Event): void {
    const { host } = this;
    const scrollPosition = describePosition(host);
    if (!compareValues(scrollPosition, host.read('scrollPosition'))) host.write({ scrollPosition }, { event });
    this.#lastPosition = host.read('scrollPosition');
  }

  async #fill(run: object): Promise<void> {
    // Makes sure that `#filling` is set before this function ends.
    await undefined;
    try {
      let isChanged = false;
      while (this.#shouldFillAgain && run === this.#run) {
        this.#shouldFillAgain = false;
        for (let next = this.#findNextBlock(); next && run === this.#run; next = this.#findNextBlock()) {
          if (!(await this.#load(next))) return;
          isChanged = true;
        }
      }
      if (isChanged && run === this.#run) this.#trim();
    } finally {
      if (run === this.#run) this.#filling = undefined;
    }
  }

  get #visibleSpans(): VisibleSpans {
    const { windows } = this.host;
    const { position, goal, view } = this.#scroller;
    const getSpan = (axis: GridAxis, from: number, to: number) => ({
      window: windows[axis],
      from,
      length: view[axis],
      goal: to + view[axis],
      limit: this.limitOf(axis),
      isStopped: this.#stopped[axis],
    });
    return { row: getSpan('row', position.top, goal.top), column: getSpan('column', position.left, goal.left) };
  }

  /** Returns the next block that is missing or outdated. */
  #findNextBlock(): WantedBlock | undefined {
    // A grid that is hidden or not in the document would send requests forever.
    if (this.height === 0 || this.width === 0) return undefined;
    const renewal = this.#renewal;
    return renewal && !this.#isWaiting
      ? requestAllAgain(this.#visibleSpans, renewal)
      : findMissing(this.#visibleSpans, this.isVirtual);
  }

  /** Whether outdated cells stay until the user has finished editing. */
  get #isWaiting(): boolean {
    return this.#renewal?.canWait === true && this.host.parts.editing.cell !== undefined;
  }

  limitOf(axis: GridAxis): number {
    const most = this.#getMaximumCount(axis);
    return this.#isCountExact(axis) ? Math.min(most, this.host.windows[axis].count) : most;
  }

  #getMaximumCount(axis: GridAxis): number {
    const { maxRowCount, maxColumnCount } = this.host.read('scrollPolicyOptions') ?? {};
    const most = axis === 'row' ? maxRowCount : maxColumnCount;
    if (most && most > 0) return most;
    return this.isVirtual ? Number.POSITIVE_INFINITY : defaultMaximumCount;
  }

  /** Shows a notice if the grid ends at its limit and there may be more data. */
  #showLimit(): void {
    const { windows, parts, source } = this.host;
    const limitedAxis = (['row', 'column'] as const).find((axis) => {
      const { end } = windows[axis];
      const isComplete = this.#isCountExact(axis) && (source?.getCount(axis) ?? 0) <= end;
      return end >= this.#getMaximumCount(axis) && !isComplete;
    });
    if (parts.status.showLimit(limitedAxis && this.#getMaximumCount(limitedAxis))) this.resize();
  }

  #isCountExact(axis: GridAxis): boolean {
    const { windows, source } = this.host;
    return windows[axis].count >= 0 && source?.getCountPrecision(axis) !== 'estimate';
  }

  /** Fetches and draws a block. Returns false if there is no point in continuing. */
  async #load(request: WantedBlock): Promise<boolean> {
    const { source, tasks, parts, windows } = this.host;
    if (!source) return false;
    const run = this.#run;
    const isAll = request.side === 'all';
    const renewal = isAll ? this.#renewal : undefined;
    const revision = this.#revision;
    const hideLoading = parts.status.showLoading();
    const end = tasks.begin('fetching cells');
    try {
      if (isAll && !(await this.#leaveEditedCell(request))) return false;
      const block = await fetchBlock(source, request);
      if (run !== this.#run) return false;
      // The user may have started editing in the meantime.
      if (renewal && this.#isWaiting) {
        this.#stayInPlace();
        return true;
      }
      if (isAll && !((await this.#leaveEditedCell(request)) && run === this.#run)) return false;
      const isFirst = windows.row.length === 0 || windows.column.length === 0;
      const isOutdated = revision !== this.#revision;
      this.#outdatedCount = isOutdated ? this.#outdatedCount + 1 : 0;
      if (isOutdated && !isFirst) {
        // Data that changes all the time would otherwise never appear.
        const isViewEmpty = Object.values(this.#visibleSpans).some(isInvisible);
        const canWait = this.#outdatedCount <= maxOutdatedResponses && !isViewEmpty;
        if (canWait || parts.editing.cell) return true;
        // The rows in the response may have moved since, so they can only replace all others.
        this.#renewal = { canWait: true, ...this.#renewal, isRefresh: true };
        if (!isAll) return true;
      }
      if (!(isFirst || renewal || isStillWanted(request, this.#visibleSpans))) return true;
      this.#drawBlock(block, request);
      if (isOutdated) this.#renewal = { canWait: true, isRefresh: true };
      return true;
    } catch (reason) {
      if (run !== this.#run) return false;
      Logger.error('Failed to load cells of a grid:', reason);
      if (request.side === 'rowsAfter') this.#stopped.row = true;
      if (request.side === 'columnsAfter') this.#stopped.column = true;
      parts.status.showFailure(() => {
        this.#allowFetching();
        void (windows.row.length === 0 ? this.start() : this.fill());
      });
      return false;
    } finally {
      hideLoading();
      end();
    }
  }

  /** After a sort, the grid scrolls to the active row, but not if the user has moved on to another one since. */
  #stayInPlace(): void {
    const { previousTop, row: _row, column: _column, ...renewal } = this.#renewal ?? {};
    if (previousTop === undefined) this.#renewal = renewal;
  }

  #allowFetching(): void {
    this.#stopped.row = false;
    this.#stopped.column = false;
  }

  /**
   * Ends editing before the cell is replaced, so that the typed text isn't lost. Returns false if the user has to stay
   * in the cell. A cell that the new block contains keeps its field.
   */
  async #leaveEditedCell({ rows, columns }: WantedBlock): Promise<boolean> {
    const { editing } = this.host.parts;
    const { cell } = editing;
    const includes = ({ start, count }: GridRange, index: number) => index >= start && index < start + count;
    const isElsewhere = cell && (cell.row < 0 || cell.column < 0);
    const isDrawnAgain = cell && includes(rows, cell.row) && includes(columns, cell.column);
    const isKept = this.blocks.isTyping && (isElsewhere || isDrawnAgain);
    if (!cell || isKept || (await editing.end({ isInterrupted: true }))) return true;
    const { windows } = this.host;
    this.scrollTo({ top: windows.row.positionOf(cell.row), left: windows.column.positionOf(cell.column) });
    return false;
  }

  #drawBlock(block: Block, request: WantedBlock): void {
    const { source, windows, parts } = this.host;
    const { side, at } = request;
    const isEmpty = (axis: GridAxis) => block.cells.getCount(axis) === 0;
    const isBetween = (axis: GridAxis) => side === `${axis}sBefore` || side === `${axis}sInside`;
    // Throws, because another request would get the same response, forever.
    if ((isBetween('row') && isEmpty('row')) || (isBetween('column') && isEmpty('column'))) {
      throw new RangeError('The source returned no data for rows or columns that should exist');
    }
    for (const axis of ['row', 'column'] as const) windows[axis].count = source?.getCount(axis) ?? -1;
    if (side === 'all') {
      const axesBeyondEnd = (['row', 'column'] as const).filter(
        (axis) => isEmpty(axis) && block.cells.getStart(axis) > 0,
      );
      for (const axis of axesBeyondEnd) this.#turnBack(axis, block.cells.getStart(axis));
      if (axesBeyondEnd.length > 0) return;
      this.#allowFetching();
    }
    const renewal = side === 'all' ? this.#renewal : undefined;
    if (side === 'all') this.#renewal = undefined;
    if (renewal?.isRefresh) parts.selection.rememberRows();
    // Keeps the visible rows and columns in place, since inserted ones may be larger or smaller than estimated.
    const anchors = {
      row: new Anchor(windows.row, this.top, this.height),
      column: new Anchor(windows.column, this.left, this.width),
    };
    const isInPlace =
      side === 'all' && renewal !== undefined && renewal.row === undefined && renewal.column === undefined;
    const moveRows =
      isInPlace || side === 'rowsInside' ? prepareRowMotion(this.host, isInPlace ? 'redrawn' : 'changed') : null;
    // The user may be using a field in a row that has moved.
    const showUsedControl = this.holdUsedControl();
    const moved = this.blocks.draw(block, side, at);
    this.#updateIsAtEnd('row', block, request);
    this.#updateIsAtEnd('column', block, request);
    // The size of the view can only change now: headers get their size with the first block, and scroll bars appear
    // when the content overflows.
    if (side === 'all' || !this.isVirtual) this.resize();
    else this.#scroller.layOut();
    const keptPosition =
      side === 'rowsInside' || side === 'columnsInside'
        ? { top: anchors.row.scrollPosition, left: anchors.column.scrollPosition }
        : { top: this.top + moved.row, left: this.left + moved.column };
    const { row: requestedRow, previousTop = this.top } = renewal ?? {};
    const top =
      requestedRow === undefined ? keptPosition.top : windows.row.positionOf(requestedRow) + this.top - previousTop;
    const left = renewal?.column === undefined ? keptPosition.left : windows.column.positionOf(renewal.column);
    const isBeyondEnd = top > windows.row.total - this.height || left > windows.column.total - this.width;
    if (top !== this.top || left !== this.left || isBeyondEnd) this.scrollTo({ top, left });
    showUsedControl();
    moveRows?.();
    parts.status.showEmpty(windows.row.length === 0 || windows.column.length === 0);
    this.#showLimit();
    if (renewal?.isRefresh) parts.active.restore();
    parts.active.show();
    parts.texts.summarize();
  }

  /**
   * Called when the source has no data at an index, although its count is higher. Tries again halfway back, until there
   * is data.
   */
  #turnBack(axis: GridAxis, index: number): void {
    const window = this.host.windows[axis];
    const seen = window.end < index ? window.end : 0;
    window.limitCount(index);
    this.#renewal = { ...this.#renewal, previousTop: undefined, [axis]: Math.floor((seen + index) / 2) };
  }

  #updateIsAtEnd(axis: GridAxis, { cells, headers }: Block, { rows, columns, side }: WantedBlock): void {
    const isExtended = side === 'all' || side === (axis === 'row' ? 'rowsAfter' : 'columnsAfter');
    if (!isExtended) return;
    const window = this.host.windows[axis];
    const requestedCount = (axis === 'row' ? rows : columns).count;
    const receivedCount = Math.max(cells.getCount(axis), headers[axis]?.start?.getCount() ?? 0);
    if (receivedCount === 0) window.limitCount(window.end);
    // A server may send less than requested, so a known count takes precedence.
    window.isAtEnd =
      receivedCount === 0 ||
      window.end >= this.limitOf(axis) ||
      (receivedCount < requestedCount && !this.#isCountExact(axis));
  }

  #trim(): void {
    const { parts, windows } = this.host;
    if (!this.isVirtual) return;
    const { row, column } = this.#visibleSpans;
    const [rows, columns] = [findRangeToKeep('row', row), findRangeToKeep('column', column)];
    const { cell } = parts.editing;
    // If the user has left all drawn cells, the next block replaces them as a whole.
    if (rows.first >= rows.end || columns.first >= columns.end) return;
    const isInside = (index: number, { first, end }: typeof rows) => index >= first && index < end;
    if (cell && cell.row >= 0 && !(isInside(cell.row, rows) && isInside(cell.column, columns))) return;
    const count = rows.end - rows.first + columns.end - columns.first;
    if (count < windows.row.length + windows.column.length) this.blocks.keepOnly(rows, columns);
  }
}
