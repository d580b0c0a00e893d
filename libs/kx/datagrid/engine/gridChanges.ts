import { findUsedControl } from '../../kernel/dom/isFormFieldTarget.ts';
import { isHandlingAction } from '../../kernel/dom/press.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import type { CellSet, GridAxis, GridChange, GridDataSource, GridPlace } from '../../providers/gridContract.ts';
import type { CellsChange } from '../sources/gridProvider.ts';
import { findDrawnIndex } from './active/findByKeys.ts';
import { addedRow, type Shift, shiftsOf, type Update, updatesOf } from './changes.ts';
import { showBands } from './drawing/lines.ts';
import { hasMerged } from './drawing/mergedCells.ts';
import { prepareRowMotion } from './drawing/rowMotion.ts';
import type { GridHost } from './host.ts';
import type { ChangesPart } from './parts.ts';
import { Anchor } from './scrolling/anchor.ts';
import type { AxisWindow } from './scrolling/axisWindow.ts';
import { type BlockRequest, fetchBlock } from './scrolling/fetches.ts';
import { isVisible } from './scrolling/visibleCells.ts';
import { endOf, type GridCell } from './types.ts';

const axes = ['row', 'column'] as const;

/**
 * Updates the grid when its data changes. Everything that is drawn, active, selected or being edited moves immediately.
 * Only inserted rows and columns have to be fetched, with one request for all simultaneous changes.
 */
export class GridChanges implements ChangesPart {
  #source: GridDataSource | undefined;
  #pendingChanges: GridChange[] = [];
  #isScheduled = false;
  /** Action that has to wait until the user has finished editing a cell. */
  #requiredAction: 'nothing' | 'reload' | 'refresh' | 'start' = 'nothing';
  /** Whether the required refresh shows another page of the rows. */
  #isPageTurned = false;
  #shiftCount = 0;
  /** Changes that still have to be fetched, and the source of the fetch in progress. */
  #pendingUpdates: Update[] = [];
  #updatingSource: GridDataSource | undefined;
  #fetching: Promise<void> | undefined;

  constructor(private readonly host: GridHost) {}

  reset(): void {
    this.#pendingChanges = [];
    this.#requiredAction = 'nothing';
    this.#isPageTurned = false;
    this.#pendingUpdates = [];
  }

  observeSource(source: GridDataSource | undefined): void {
    this.#source?.off('change', this.#handle);
    this.#source?.off('expand', this.#showExpanded);
    this.#source?.off('collapse', this.#showCollapsed);
    if (source !== this.#source) this.host.parts.sorting.abandon(source);
    this.#source = source;
    source?.on('change', this.#handle);
    source?.on('expand', this.#showExpanded);
    source?.on('collapse', this.#showCollapsed);
  }

  resume(): void {
    void this.host.parts.viewport.fill();
    void this.#runRequiredAction();
  }

  async whenCurrent(cell: GridCell): Promise<void> {
    while (cell.isOutdated && this.#fetching) await this.#fetching;
    // If rows have moved in the meantime, all cells are fetched again.
    if (cell.isOutdated) await this.host.parts.viewport.fill();
  }

  readonly #handle = (change: GridChange): void => {
    this.#pendingChanges.push(change);
    // Sources often report several changes at once.
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      const changes = this.#pendingChanges;
      this.#pendingChanges = [];
      // A hidden grid starts over when it is shown.
      if (this.host.root.clientHeight === 0) this.host.parts.viewport.invalidate();
      else this.#applyChanges(changes);
    });
  };

  readonly #showExpanded = ({ rowKey }: { readonly rowKey: unknown }) => this.#showGroup(rowKey, true);
  readonly #showCollapsed = ({ rowKey }: { readonly rowKey: unknown }) => this.#showGroup(rowKey, false);

  #showGroup(key: unknown, isOpen: boolean): void {
    const { sorting, texts } = this.host.parts;
    sorting.showGroup(key, isOpen);
    texts.summarize();
  }

  #applyChanges(changes: readonly GridChange[]): void {
    const { parts } = this.host;
    const updates = this.#showResults(updatesOf(changes));
    this.#markOutdated(updates);
    const isOtherPage = changes.some(({ operation }) => operation === 'sync');
    if (isOtherPage) this.#resetPosition();
    // Changes after a postponed refresh refer to positions that aren't drawn yet.
    const isRefreshDue = this.#requiredAction === 'refresh' || this.#requiredAction === 'start';
    const mustRefresh = ({ operation }: GridChange) =>
      isRefreshDue ||
      operation === 'refresh' ||
      operation === 'reset' ||
      (operation !== 'update' && parts.viewport.isRefreshing);
    this.#isPageTurned ||= changes.some((change) => change.isOtherPage);
    if (isOtherPage || changes.some(mustRefresh)) {
      if (this.#requiredAction !== 'start') this.#requiredAction = isOtherPage ? 'start' : 'refresh';
      // Other cells may have taken the place of the copied ones.
      parts.transfer.cancel();
      void this.#runRequiredAction();
      return;
    }
    const shifts = changes.flatMap((change) => (change.operation === 'update' ? [] : shiftsOf(change)));
    if (shifts.length > 0) {
      if (this.#shift(shifts)) this.#requireReload();
      // Inserted rows are fetched immediately, even while the user is editing.
      if (this.#requiredAction === 'nothing' || parts.editing.cell) void parts.viewport.refill();
      // The user expects to see the row that they have just added, but not those of other users.
      if (!parts.editing.cell && isHandlingAction()) this.#scrollToAddedRow(changes);
    }
    const hasHeaders = updates.some((update) => update.hasHeaders) && this.#levelCount('row') > 0;
    const hasGroups = this.#levelCount('row') > 1;
    if (hasHeaders && hasGroups) this.#requireReload();
    if (this.#requiredAction === 'nothing' || parts.editing.cell) {
      const pending = updates.map((update) => ({ ...update, hasHeaders: hasHeaders && !hasGroups }));
      if (pending.length > 0 && parts.viewport.isFilling) void this.#fetchUpdatesOnceFilled(pending);
      this.#pendingUpdates.push(...pending);
      void this.#fetchUpdates();
    }
    void this.#runRequiredAction();
  }

  /** Fetches changed cells again if they are only drawn now, because they may have their old content. */
  async #fetchUpdatesOnceFilled(updates: readonly Update[]): Promise<void> {
    const { source, parts } = this.host;
    const shiftCount = this.#shiftCount;
    await parts.viewport.fill();
    if (source !== this.host.source) return;
    if (shiftCount === this.#shiftCount) this.#pendingUpdates.push(...updates);
    else this.#requireReload();
    void this.#fetchUpdates();
    void this.#runRequiredAction();
  }

  #scrollToAddedRow(changes: readonly GridChange[]): void {
    const { parts, windows } = this.host;
    const row = addedRow(changes);
    const isNear = row !== undefined && (parts.viewport.isVirtual || row <= windows.row.end);
    if (isNear) void parts.viewport.reveal({ row, column: -1 });
  }

  #requireReload(): void {
    if (this.#requiredAction === 'nothing') this.#requiredAction = 'reload';
  }

  /** Fetches everything that is due, unless the user is editing a cell. */
  async #runRequiredAction(): Promise<void> {
    const { viewport, editing } = this.host.parts;
    const action = this.#requiredAction;
    if (action === 'nothing' || editing.cell) return;
    this.#requiredAction = 'nothing';
    if (action === 'reload') await viewport.reload({ canWait: true });
    else {
      const isOtherPage = this.#isPageTurned;
      this.#isPageTurned = false;
      await (action === 'start' ? viewport.start() : viewport.refresh({ isOtherPage }));
      this.host.emit('ready', null, {});
    }
  }

  /**
   * Scrolls to the first row after the source has switched to another page of data. The selection and the active cell
   * belonged to the previous page.
   */
  #resetPosition(): void {
    const { parts, write } = this.host;
    parts.selection.clear();
    if (parts.active.current) parts.active.clear();
    write({ scrollPosition: { x: 0, y: 0 } }, { writesBack: true });
  }

  /**
   * Updates all positions when rows or columns have been inserted or removed. Returns whether all cells have to be
   * fetched again.
   */
  #shift(shifts: readonly Shift[]): boolean {
    const { parts, windows } = this.host;
    const { viewport, editing } = parts;
    const anchors = {
      row: new Anchor(windows.row, viewport.top, viewport.height),
      column: new Anchor(windows.column, viewport.left, viewport.width),
    };
    const wasTypingInView = this.#isTypingInView;
    const showUsedControl = viewport.holdUsedControl();
    const moveRows = prepareRowMotion(this.host);
    const nameOf = (row: number) => this.host.headers.at('row', row)?.element.textContent;
    const editedRowName = editing.cell && nameOf(editing.cell.row);
    const { current: active, isUnexpected } = parts.active;
    const activeCell = active?.type === 'cell' ? this.host.cells.at(active.row, active.column) : undefined;
    // If several rows leave the page one after another, the user has only seen the first one.
    const seenCell = isUnexpected ? undefined : { cell: activeCell, rowName: activeCell && nameOf(activeCell.row) };
    let isMergedCellSplit = false;
    this.#shiftCount++;
    // The pending updates refer to positions from before these shifts, so everything is fetched again instead.
    if (this.#pendingUpdates.length > 0) this.#requireReload();
    this.#pendingUpdates = [];
    for (const [position, shift] of shifts.entries()) {
      this.#leaveRemovedCells(shift, shifts.slice(position + 1), seenCell);
      if (this.#shiftParts(shift, anchors[shift.axis])) isMergedCellSplit = true;
    }
    const hasMoved = (key: unknown) => shifts.some((each) => each.by > 0 && equals(each.key, key));
    const removed = shifts.filter((each) => each.axis === 'row' && each.by < 0 && !each.isTransient);
    parts.blocks.forgetRows(removed.flatMap(({ key }) => (hasMoved(key) ? [] : [key])));
    // The field stays although its row has left the page, and another row takes its place.
    if (editing.isAway && editedRowName) parts.blocks.labelTypedCell(editedRowName);
    parts.selection.endShift();
    parts.blocks.place();
    showBands(this.host);
    viewport.resize();
    const scrollPosition = { top: anchors.row.scrollPosition, left: anchors.column.scrollPosition };
    const isBeyondEnd =
      scrollPosition.top > windows.row.total - viewport.height ||
      scrollPosition.left > windows.column.total - viewport.width;
    if (scrollPosition.top !== viewport.top || scrollPosition.left !== viewport.left || isBeyondEnd)
      viewport.scrollTo(scrollPosition);
    showUsedControl();
    moveRows();
    // Keeps the user's cell visible, however many rows are inserted before it.
    const userCell = editing.cell ?? (wasTypingInView && this.#typedCell);
    if (userCell) void viewport.reveal(userCell);
    parts.active.reportMove();
    parts.texts.summarize();
    return isMergedCellSplit || axes.some((axis) => windows[axis].length === 0);
  }

  /**
   * Handles the removal of the edited cell and of the active one, before their rows or columns are removed. `seenCell` is
   * the active cell if the user knows which one it is.
   */
  #leaveRemovedCells(
    { axis, at, by, isTransient }: Shift,
    laterShifts: readonly Shift[],
    seenCell: { readonly cell: GridCell | undefined; readonly rowName: string | undefined } | undefined,
  ): void {
    const { editing, active } = this.host.parts;
    const isRemoved = (index: number | undefined) => by < 0 && index !== undefined && index >= at && index < at - by;
    if (isRemoved(editing.cell?.[axis])) {
      const lostKey = editing.keys?.[axis];
      const isMoved = laterShifts.some((each) => each.by > 0 && each.key !== undefined && equals(each.key, lostKey));
      // A row that has only left the page stays until the user has finished typing.
      editing.handleLostCell(axis, isMoved || isTransient === true);
    }
    const { current } = active;
    if (seenCell && current?.type === 'cell' && isRemoved(current[axis]))
      editing.holdLeftCell(isTransient ? seenCell.cell : undefined, seenCell.rowName);
  }

  /** Moves everything in the grid that has a position. Returns whether an insertion has split a merged cell. */
  #shiftParts(shift: Shift, anchor: Anchor): boolean {
    const { parts, windows, source, headers } = this.host;
    const { axis, at, by, key } = shift;
    const window = windows[axis];
    const isInside = by > 0 && window.has(at);
    const isMergedCellSplit = isInside && this.#isMergedAt(axis, at);
    parts.blocks.shift(axis, at, by);
    // Headers in groups have to be fetched together, since only the data can tell where a group begins and ends.
    const mayJoinGroups = by < 0 && [axis, endOf[axis]].some((side) => headers.mayBeOneGroup(side, at));
    if ((isInside && this.#levelCount(axis) > 1) || mayJoinGroups) window.markAllAsGap();
    window.count = source?.getCount(axis) ?? -1;
    anchor.shift(at, by);
    parts.editing.shift(axis, at, by, key);
    parts.active.shift(axis, at, by, key);
    parts.selection.shift(shift);
    parts.transfer.shift(axis, at, by);
    parts.rowMove.shift(axis, at, by, key);
    return isMergedCellSplit;
  }

  /** Whether the user is typing in a visible cell, in a grid whose cells always show their inputs. */
  get #isTypingInView(): boolean {
    const cell = this.#typedCell;
    return cell !== undefined && axes.every((axis) => isVisible(this.host, axis, cell[axis]));
  }

  get #typedCell(): GridCell | undefined {
    const { host } = this;
    return host.cells.containing(findUsedControl(host.root));
  }

  /** Returns the number of header levels on the side of the grid that has more. */
  #levelCount(axis: GridAxis): number {
    const { headers } = this.host;
    return Math.max(headers.levelCount(axis), headers.levelCount(endOf[axis]));
  }

  /** Whether a merged cell extends across an index. After an insertion there, its new extent is unknown. */
  #isMergedAt(axis: GridAxis, at: number): boolean {
    const extent = axis === 'row' ? 'rowExtent' : 'columnExtent';
    for (const cell of this.host.cells.all()) if (cell[axis] < at && cell[axis] + cell[extent] > at) return true;
    return false;
  }

  /**
   * Shows the cells that came with changes, wherever their rows are now. Returns the updates that have to be fetched.
   */
  #showResults(updates: readonly Update[]): readonly Update[] {
    const { host } = this;
    const changed: GridCell[] = [];
    const remaining = updates.filter(({ result }) => {
      const cells =
        result &&
        this.#updateData(result, (row) => {
          const keys = result.getMetadata({ row, column: result.getStart('column') })?.keys;
          return findDrawnIndex(host, 'row', keys?.row) ?? -1;
        });
      changed.push(...(cells ?? []));
      return !cells;
    });
    this.#redraw(changed);
    return remaining;
  }

  #markOutdated(updates: readonly Update[]): void {
    const { cells, windows } = this.host;
    for (const range of updates.flatMap(({ ranges }) => ranges)) {
      const rows = findDrawnPart(windows.row, range.rowOffset, range.rowCount);
      const columns = findDrawnPart(windows.column, range.columnOffset, range.columnCount);
      for (let row = rows.start; row < rows.start + rows.count; row++) {
        for (let column = columns.start; column < columns.start + columns.count; column++) {
          const cell = cells.at(row, column);
          if (cell) cell.isOutdated = true;
        }
      }
    }
  }

  /**
   * Fetches the changed cells that are drawn. Requests run one after another, so that a late response never overwrites
   * newer data.
   */
  async #fetchUpdates(): Promise<void> {
    const { source, tasks, windows } = this.host;
    if (!source || this.#updatingSource === source) return;
    this.#updatingSource = source;
    while (source === this.host.source && this.#pendingUpdates.length > 0) {
      const hasHeaders = this.#pendingUpdates.some((each) => each.hasHeaders);
      const drawn = findDrawnBlock(
        this.#pendingUpdates.flatMap(({ ranges }) => ranges),
        windows,
      );
      this.#pendingUpdates = [];
      if (!drawn) continue;
      this.#fetching = tasks.run('fetching changed cells', () => this.#fetchUpdate(source, drawn, hasHeaders));
      await this.#fetching;
    }
    if (this.#updatingSource !== source) return;
    this.#updatingSource = undefined;
    this.#fetching = undefined;
  }

  async #fetchUpdate(source: GridDataSource, drawn: Drawn, hasHeaders: boolean): Promise<void> {
    const shiftCount = this.#shiftCount;
    try {
      const block = await fetchBlock(source, { ...drawn, headers: hasHeaders ? ['row'] : [] });
      if (source !== this.host.source) return;
      const isCurrent = shiftCount === this.#shiftCount;
      if (isCurrent && hasHeaders) this.host.parts.blocks.redrawHeaders('row', block);
      const changed = isCurrent ? this.#updateData(block.cells) : undefined;
      if (changed) this.#redraw(changed);
      else this.#requireReload();
    } catch (reason) {
      Logger.error('Failed to load changed cells of a grid:', reason);
      this.#requireReload();
    }
    void this.#runRequiredAction();
  }

  /**
   * Updates the data of drawn cells, and returns these cells. Undefined if some are merged cells, whose extent may have
   * changed.
   */
  #updateData(set: CellSet, findDrawnRow = (row: number) => row): readonly GridCell[] | undefined {
    const { cells, windows } = this.host;
    const merged = hasMerged(set) ? set : undefined;
    const changed: { readonly cell: GridCell; readonly place: GridPlace<number> }[] = [];
    const firstRow = set.getStart('row');
    const columns = findDrawnPart(windows.column, set.getStart('column'), set.getCount('column'));
    for (let row = firstRow; row < firstRow + set.getCount('row'); row++) {
      const drawnRow = findDrawnRow(row);
      for (let { start: column } = columns; column < columns.start + columns.count; column++) {
        const cell = cells.at(drawnRow, column);
        const extents = merged?.getExtent({ row, column });
        const isMerged = (down = 1, across = 1) => down > 1 || across > 1;
        if (isMerged(cell?.rowExtent, cell?.columnExtent)) return undefined;
        if (isMerged(extents?.row.extent, extents?.column.extent)) return undefined;
        if (cell) changed.push({ cell, place: { row, column } });
      }
    }
    for (const { cell, place } of changed) {
      cell.data = set.getData(place);
      cell.record = set.getRecord?.(place.row);
      cell.metadata = set.getMetadata(place) ?? {};
      cell.isOutdated = false;
    }
    return changed.map(({ cell }) => cell);
  }

  #redraw(changed: readonly GridCell[]): void {
    if (changed.length === 0) return;
    const { parts } = this.host;
    const { cell: edited } = parts.editing;
    parts.blocks.update(changed.filter(({ row, column }) => row !== edited?.row || column !== edited.column));
    parts.active.show();
  }
}

/** Returns the drawn part of a range. A count of -1 extends to the last row or column. */
function findDrawnPart({ first, end }: AxisWindow, start: number, count: number) {
  const from = Math.max(first, start);
  return { start: from, count: Math.max(0, (count < 0 ? end : Math.min(end, start + count)) - from) };
}

type Drawn = Pick<BlockRequest, 'rows' | 'columns'>;

/** Returns the smallest block that contains all changed cells that are drawn. */
function findDrawnBlock(ranges: CellsChange['ranges'], windows: GridHost['windows']): Drawn | undefined {
  const drawn = ranges
    .map(({ rowOffset, rowCount, columnOffset, columnCount }) => ({
      row: findDrawnPart(windows.row, rowOffset, rowCount),
      column: findDrawnPart(windows.column, columnOffset, columnCount),
    }))
    .filter(({ row, column }) => row.count > 0 && column.count > 0);
  const getRange = (axis: GridAxis) => {
    const start = Math.min(...drawn.map((each) => each[axis].start));
    return { axis, start, count: Math.max(...drawn.map((each) => each[axis].start + each[axis].count)) - start };
  };
  return drawn.length > 0 ? { rows: getRange('row'), columns: getRange('column') } : undefined;
}
