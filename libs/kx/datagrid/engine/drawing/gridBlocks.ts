/*
 * Keeps the drawn cells and headers in step with the window of each axis, which is the range of
 * rows or columns that exist as elements. `draw` extends or fills the windows from a fetched
 * block, `keepOnly` trims them, and `shift` follows inserted or removed rows and columns. Windows
 * change first, then cells and headers, and positions come last because they depend on both.
 * Before an element goes away, its unsaved input is held, the focus is moved out and the host
 * cleans it. A cell in which the user is typing can outlive all this through `TypedCell`.
 */
import { UnsavedInput } from '../../../collections/common/unsavedInput.ts';
import { Context } from '../../../kernel/busy/context.ts';
import { findUsedControl, isTypingIn } from '../../../kernel/dom/isFormFieldTarget.ts';
import { disableControlsWhenDrawn } from '../../../kernel/dom/keyboardFocus.ts';
import { containsFocus } from '../../../kernel/dom/logicalTree.ts';
import { compareValues } from '../../../kernel/equality.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import { setOfKeys } from '../../../providers/keys/collections.ts';
import type { CellContext, HeaderAxis, HeaderContext, LabelContext } from '../../contexts.ts';
import { DataProviderDataGridDataSource } from '../../sources/flatSource.ts';
import { DataGridProviderDataGridDataSource } from '../../sources/gridProviderSource.ts';
import type { GridHost } from '../host.ts';
import type { BlocksPart, GridPart, GridPlaceRange, Side } from '../parts.ts';
import type { Block } from '../scrolling/fetches.ts';
import { endOf, type GridCell, type GridHeader, headerAxes, indexAxisOf } from '../types.ts';
import { CellDrawing } from './cellDrawing.ts';
import { GridLabels } from './gridLabels.ts';
import { GridPlaces } from './gridPlaces.ts';
import { HeaderDrawing } from './headerDrawing.ts';
import { growMerged, hasMerged } from './mergedCells.ts';
import { isLauncher, TypedCell } from './typedCell.ts';

/**
 * The name of a custom element must contain a hyphen, unlike the names of HTML elements. The child
 * count comes first, so that cells with only text skip the search.
 */
const hasCustomElements = (element: Element): boolean =>
  element.childElementCount > 0 &&
  [...element.getElementsByTagName('*')].some(({ localName }) => localName.includes('-'));

/**
 * Removes the controls in cells from the tab order. Custom elements create their controls only after they were added to
 * the document. The cell that contains the focus keeps its controls.
 */
async function disableLateControls(cells: readonly { readonly element: HTMLElement }[]): Promise<void> {
  const elements = cells.map(({ element }) => element).filter(hasCustomElements);
  const [first] = elements;
  // Most work ends here if no cell has custom elements. Otherwise the busy context of the first
  // such cell stands for all of them.
  if (!first) return;
  const drawing = Context.getContext(first).getBusyContext().whenReady();
  await disableControlsWhenDrawn(elements, drawing, (element) => element.contains(document.activeElement));
}

const axesOf: Readonly<Record<Side, readonly GridAxis[]>> = {
  all: ['row', 'column'],
  rowsBefore: ['row'],
  rowsInside: ['row'],
  rowsAfter: ['row'],
  columnsBefore: ['column'],
  columnsInside: ['column'],
  columnsAfter: ['column'],
};

/** Draws and removes cells and headers. */
export class GridBlocks implements BlocksPart {
  readonly #places: GridPlaces;
  readonly #labels: GridLabels;
  readonly #cellDrawing: CellDrawing;
  readonly #headerDrawing: HeaderDrawing;
  readonly #typedCell = new TypedCell((element) => this.#redrawTyped(element));
  /**
   * The source is passed as a function, because the host can get another source during the life of
   * this object.
   */
  readonly #unsavedInput = new UnsavedInput<GridCell['keys']>(() => this.host.source);
  /** Source of the drawn cells. */
  #source: GridHost['source'];

  constructor(private readonly host: GridHost) {
    this.#places = new GridPlaces(host);
    this.#labels = new GridLabels(host);
    this.#cellDrawing = new CellDrawing(host);
    this.#headerDrawing = new HeaderDrawing(host);
  }

  reset(): void {
    this.host.sizes.forgetLooks();
    this.#places.forgetLooks();
    this.clear();
  }

  /**
   * Sides other than `all` touch one axis. For each axis the order is fixed: headers are drawn
   * before lengths are measured, because `#measure` looks up the drawn header, and the window
   * takes the lengths before cells are placed. The result has what `prepend` returned for an axis,
   * and 0 for any axis that wasn't extended at its start.
   */
  draw(block: Block, side: Side, at?: GridPlace<number>): GridPlace<number> {
    const { windows } = this.host;
    const isAll = side === 'all';
    const isInside = side === 'rowsInside' || side === 'columnsInside';
    const isBefore = side === 'rowsBefore' || side === 'columnsBefore';
    const moved = { row: 0, column: 0 };
    if (isAll) this.clear();
    for (const axis of axesOf[side]) {
      const window = windows[axis];
      const start = block.cells.getStart(axis);
      const headers = block.headers[axis];
      // The larger count of cells and start headers is used, up to the request. If 20 rows are
      // requested, 12 rows of cells and 15 row headers give 15, while 25 rows of cells give 20.
      const requestedCount = axis === 'row' ? block.rows.count : block.columns.count;
      // Some sources return more than requested, but only the requested cells are drawn.
      const count = Math.min(requestedCount, Math.max(block.cells.getCount(axis), headers?.start?.getCount() ?? 0));
      if (isAll) window.jump(start, at?.[axis]);
      for (const [headerAxis, headerSet] of [
        [axis, headers?.start],
        [endOf[axis], headers?.end],
      ] as const) {
        if (!headerSet || headerSet.getLevelCount() === 0) continue;
        // A range inside the window may already have headers, which would otherwise be there
        // twice. The labels belong to whole levels, so a filled gap leaves them alone.
        if (isInside) this.#removeHeaders(headerAxis, start, count);
        else this.#labels.draw(headerAxis, headerSet);
        this.#headerDrawing.draw(headerAxis, headerSet, { start, count, isBefore });
      }
      const lengths = Array.from({ length: count }, (_each, position) => this.#measure(axis, start + position, block));
      if (isAll && window.isGuessed && count > 0) {
        // Most likely, the other rows and columns have a similar size.
        window.estimateFrom(lengths);
        // The first jump ran before the estimate was known, so the start is set again.
        window.jump(start);
      }
      // Reads `startPixel`, so it has to follow the last jump.
      if (isAll) this.#places.moveOrigin(axis, window.startPixel);
      if (isBefore) moved[axis] = window.prepend(lengths);
      else if (isInside) window.fillGap(start, lengths);
      else window.append(lengths);
    }
    const drawn = this.#drawCells(block);
    // Inserted rows and columns may be larger or smaller than estimated, which moves the other cells.
    const isMoved = isInside || moved.row !== 0 || moved.column !== 0;
    // After an append nothing else has moved, so it's enough to place the new cells and the merged
    // cells that have grown.
    this.#places.placeCells(isMoved ? this.host.cells.all() : drawn);
    this.#placeHeaders();
    return moved;
  }

  keepOnly(rows: GridPlaceRange, columns: GridPlaceRange): void {
    const { cells, headers, windows } = this.host;
    const trim = (axis: GridAxis, { first, end }: GridPlaceRange) => {
      const window = windows[axis];
      // The limits keep both counts between 0 and the length of the window, even if the ranges
      // don't overlap. For a window from 10 to 50 and a range from 20 to 40, 10 are dropped at
      // each end. For a range from 60 to 80, 40 are dropped at the start and none at the end.
      window.dropStart(Math.max(0, Math.min(first, window.end) - window.first));
      window.dropEnd(Math.max(0, window.end - Math.max(end, window.first)));
    };
    trim('row', rows);
    trim('column', columns);
    const shortened: GridCell[] = [];
    // Iterates over a copy, because `change` deletes a cell and adds it again, which would move it
    // to the end of the map during the loop.
    for (const cell of [...cells.all()]) {
      const rowSpan = clipSpan(windows.row, cell.row, cell.rowExtent);
      const columnSpan = clipSpan(windows.column, cell.column, cell.columnExtent);
      if (!rowSpan || !columnSpan) {
        cells.delete(cell);
        this.#holdInput([cell]);
        this.#remove(cell.element);
      } else if (rowSpan.extent !== cell.rowExtent || columnSpan.extent !== cell.columnExtent) {
        // The map of places is built from position and extent, so these must not be assigned
        // directly. `change` removes the old places first.
        cells.change(cell, {
          row: rowSpan.index,
          rowExtent: rowSpan.extent,
          column: columnSpan.index,
          columnExtent: columnSpan.extent,
        });
        shortened.push(cell);
      }
    }
    this.#places.placeCells(shortened);
    for (const axis of headerAxes) {
      for (const header of [...headers.of(axis)]) {
        const remaining = clipSpan(windows[indexAxisOf(axis)], header.index, header.extent);
        if (remaining) Object.assign(header, remaining);
        else {
          headers.delete(header);
          this.#remove(header.element);
        }
      }
    }
    this.#placeHeaders();
  }

  /**
   * Updates indexes only and places nothing. The new positions appear once `place` or another
   * placing method runs.
   */
  shift(axis: GridAxis, at: number, by: number): void {
    const { cells, headers, windows } = this.host;
    windows[axis].shift(at, by);
    this.host.parts.resize.shift(axis, at, by);
    const { editing } = this.host.parts;
    // The filter also has an effect: a cell that `keep` accepts is left out of the removal, so its
    // element stays in the layer while the user types.
    const removedCells = cells
      .shift(axis, at, by)
      .filter((cell) => !this.#typedCell.keep(cell, { isOpening: editing.isOpening(cell) }));
    for (const cell of removedCells) editing.holdControl(cell);
    this.#holdInput(removedCells);
    const removedHeaders = [...headers.shift(axis, at, by), ...headers.shift(endOf[axis], at, by)];
    for (const { element } of [...removedCells, ...removedHeaders]) this.#remove(element);
  }

  /**
   * The cell with the text field in use is redrawn later, because replacing its content now would
   * destroy the field. The other cells are redrawn at once, after their controls and input were
   * held.
   */
  update(cells: readonly GridCell[]): void {
    const typed = cells.find(({ element }) => isTypingIn(element) && !isLauncher(element));
    if (typed) this.#typedCell.redrawLater(typed);
    const others = cells.filter((cell) => cell !== typed);
    for (const cell of others) this.host.parts.editing.holdControl(cell);
    this.#holdInput(others);
    this.redraw(...others);
  }

  /** The input of an edited cell isn't kept, because the user may cancel the edit. */
  #holdInput(cells: Iterable<GridCell>): void {
    // If no cell is being edited, the input of all given cells is held. This must run while the
    // elements still have their fields.
    const editedKeys = this.host.parts.editing.keys;
    for (const { keys, record, element } of cells)
      if (!editedKeys || !equals(keys, editedKeys)) this.#unsavedInput.hold({ key: keys, data: record }, element);
  }

  /**
   * Counterpart of `#holdInput`. It runs after a cell was filled, since the fields must exist to
   * take the input.
   */
  #restoreInput({ keys, record, element }: GridCell): void {
    this.#unsavedInput.restore({ key: keys, data: record }, element);
  }

  /**
   * Keeps the input of rows that aren't drawn if another source has the same records. They may have changed since they
   * were drawn.
   */
  async #adoptInput(previous: GridHost['source'], source: GridHost['source']): Promise<void> {
    const { heldKeys } = this.#unsavedInput;
    const providers = [previous, source].flatMap((each) =>
      each instanceof DataProviderDataGridDataSource ? each.dataprovider : [],
    );
    // `every` is also true for an empty list. The check for two providers below covers that, and
    // the case that only one of the sources has a provider.
    const canLookUp = providers.every((each) => each.getCapability('fetchByKeys')?.implementation === 'lookup');
    if (heldKeys.length === 0 || providers.length < 2 || !canLookUp) return;
    const keys = setOfKeys(heldKeys.map(({ row }) => row));
    // A failed request gives an empty list. Then `before` is undefined for every key, and no input
    // is adopted.
    const answers = await Promise.all(providers.map((each) => each.fetchByKeys({ keys }))).catch(() => []);
    const isSame = (key: unknown) => {
      const [before, after] = answers.map(({ results }) => results.get(key)?.data);
      return before !== undefined && compareValues(before, after);
    };
    // The source may have changed again during the request. These answers would then be about the
    // wrong pair.
    if (source !== this.host.source) return;
    this.#unsavedInput.adopt(
      heldKeys.filter(({ row }) => isSame(row)),
      previous,
    );
  }

  /**
   * Held input is identified by row and column. Only the row is compared, so the input in all
   * columns of a row is forgotten.
   */
  forgetRows(keys: readonly unknown[]): void {
    const { heldKeys } = this.#unsavedInput;
    this.#unsavedInput.forget(heldKeys.filter(({ row }) => keys.some((key) => equals(key, row))));
  }

  get isTyping(): boolean {
    return this.#typedCell.isTyping;
  }

  get removedTypedCell(): GridCell | undefined {
    return this.#typedCell.removed;
  }

  showLeftCell(cell: GridCell): void {
    this.#typedCell.adopt(cell, this.host.parts.active.element);
    this.host.frame.cells.layer.append(cell.element);
  }

  labelTypedCell(rowName: string): void {
    if (this.#typedCell.element) this.#typedCell.element.dataset.rowName = rowName;
  }

  dropTypedCell(): void {
    const element = this.#typedCell.release();
    if (element) this.#remove(element);
  }

  /**
   * Handles three cases: an edited cell is left alone, a cell that is still registered is redrawn
   * with its input, and a cell that was removed while in use is dropped now.
   */
  #redrawTyped(element: HTMLElement): void {
    const { removedTypedCell } = this;
    const cell = this.host.cells.containing(element);
    const editedKeys = this.host.parts.editing.keys;
    // The application reads the typed text from the field when the edit ends. The cell is redrawn or removed then.
    if (editedKeys && equals(editedKeys, (cell ?? removedTypedCell)?.keys)) return;
    if (cell) {
      // After a menu has closed, the focus is on its button.
      this.host.parts.editing.holdControl(cell);
      this.#holdInput([cell]);
      this.redraw(cell);
      this.host.parts.active.show();
    } else if (element === removedTypedCell?.element) this.dropTypedCell();
  }

  /**
   * Doesn't hold input itself, so callers that want to keep it hold it first, as `update` does.
   * The element is cleaned and emptied before filling, because renderers and templates append
   * their nodes.
   */
  redraw(...cells: readonly GridCell[]): void {
    const fill = this.#cellDrawing.prepare();
    for (const cell of cells) {
      this.host.clean(cell.element);
      cell.element.replaceChildren();
      fill(cell);
      this.#restoreInput(cell);
    }
    this.#places.placeCells(cells);
    this.#typedCell.placeAdopted();
    this.host.parts.selection.show(cells);
    void disableLateControls(cells);
  }

  /**
   * Replaces only headers in the range of the block's cells. If the block has no header set for a
   * side, the headers there stay.
   */
  redrawHeaders(axis: GridAxis, { cells, headers }: Block): void {
    const [start, count] = [cells.getStart(axis), cells.getCount(axis)];
    for (const [headerAxis, headerSet] of [
      [axis, headers[axis]?.start],
      [endOf[axis], headers[axis]?.end],
    ] as const) {
      if (!headerSet || headerSet.getLevelCount() === 0) continue;
      this.#removeHeaders(headerAxis, start, count);
      this.#headerDrawing.draw(headerAxis, headerSet, { start, count, isBefore: false });
    }
    this.#placeHeaders();
  }

  place(): void {
    this.#places.placeCells(this.host.cells.all());
    this.#placeHeaders();
  }

  /** Where the layers begin, in pixels from the start of the data. */
  get origin(): GridPlace<number> {
    return this.#places.origin;
  }

  levelSizes(axis: HeaderAxis): readonly number[] {
    return this.#places.levelSizes(axis);
  }

  contextOf(cell: GridCell): CellContext {
    return this.#cellDrawing.contextOf(cell);
  }

  contextOfHeader(header: GridHeader): HeaderContext {
    return this.#headerDrawing.contextOf(header);
  }

  contextOfLabel(axis: HeaderAxis, level: number): LabelContext | undefined {
    return this.#labels.contextOf(axis, level);
  }

  /**
   * Input is held before anything is removed, and `#source` still has the previous source until
   * the input was forgotten or its adoption has started.
   */
  clear(): void {
    const { cells, headers, frame, source } = this.host;
    // The focus may be in a popup that was opened from a cell.
    const focused = cells.containing(findUsedControl(this.host.root) ?? document.activeElement);
    if (focused && !this.#typedCell.keep(focused)) this.host.parts.editing.holdControl(focused);
    this.#holdInput(cells.all());
    // Other data may have the same keys. So may other rows if the source only numbers them. Records tell them apart.
    const hasOtherRows = this.#source !== source || source instanceof DataGridProviderDataGridDataSource;
    // Input survives only for a `DataProviderDataGridDataSource`, or if the source is unchanged
    // and isn't a `DataGridProviderDataGridDataSource`.
    if (hasOtherRows && !(source instanceof DataProviderDataGridDataSource))
      this.#unsavedInput.forget(this.#unsavedInput.heldKeys);
    if (this.#source !== source) void this.#adoptInput(this.#source, source);
    this.#source = source;
    cells.clear();
    for (const axis of headerAxes) headers.clear(axis);
    this.#labels.clear();
    for (const { layer } of [frame.cells, ...Object.values(frame.headers)]) {
      const typed = [...layer.children].find((element) => element === this.#typedCell.element);
      if (typed) {
        // Removes the siblings one by one. `replaceChildren` would also detach the typed cell, and
        // its field would lose the focus.
        for (const element of [...layer.children]) if (element !== typed) this.#remove(element);
        continue;
      }
      // Must come before the content is detached, since a removed element no longer contains the
      // focus.
      this.#keepFocus(layer);
      this.host.clean(layer);
      layer.replaceChildren();
    }
  }

  /**
   * Removes the headers in a range, to replace them. Headers that span several rows or columns can only be redrawn as a
   * whole.
   */
  #removeHeaders(axis: HeaderAxis, start: number, count: number): void {
    const { headers } = this.host;
    for (const header of headers.of(axis)) {
      // Skips headers that end before the range or begin after it. For a start of 10 and a count
      // of 5, a header at 8 with an extent of 2 stays, while one with an extent of 3 reaches row
      // or column 10 and is removed.
      if (header.index + header.extent <= start || header.index >= start + count) continue;
      headers.delete(header);
      this.#remove(header.element);
    }
  }

  /**
   * Returns the size of a row or column, which is the size of its innermost header. Without headers, it's the size that
   * a header would have.
   */
  #measure(axis: GridAxis, index: number, { cells }: Block): number {
    const { headers, sizes } = this.host;
    const dimension = axis === 'row' ? 'height' : 'width';
    const header = headers.at(axis, index) ?? headers.at(endOf[axis], index);
    if (header) {
      // Comes before the lookup, so that a pending size can count in the result.
      this.host.parts.resize.applyPendingSize(axis, index);
      return sizes.find(dimension, header.key, header.look);
    }
    const other = axis === 'row' ? 'column' : 'row';
    // The computed key overrides one of the two starts. For row 7 this is row 7 in the first
    // column of the block. If the block has no cells across, the index itself serves as the key.
    const place = { row: cells.getStart('row'), column: cells.getStart('column'), [axis]: index };
    const key = cells.getCount(other) > 0 ? cells.getMetadata(place)?.keys[axis] : index;
    return sizes.find(dimension, key, this.#headerDrawing.lookWithoutHeader(axis, index, key));
  }

  /** Returns the new cells, and merged cells that have grown. */
  #drawCells({ cells: set, rows, columns }: Block): readonly GridCell[] {
    const { cells, frame, parts } = this.host;
    const [firstRow, firstColumn] = [set.getStart('row'), set.getStart('column')];
    const endRow = firstRow + Math.min(rows.count, set.getCount('row'));
    const endColumn = firstColumn + Math.min(columns.count, set.getCount('column'));
    const fragment = document.createDocumentFragment();
    const drawn: GridCell[] = [];
    // A reused launcher is redrawn only after the loop, when it's registered and the new cells are
    // in the layer.
    let launcher: GridCell | undefined;
    const fill = this.#cellDrawing.prepare();
    const merged = hasMerged(set) ? set : undefined;
    for (let row = firstRow; row < endRow; row++) {
      for (let column = firstColumn; column < endColumn; column++) {
        // A merged cell is registered at every place it covers, so the loop meets it again. After
        // a cell at row 3 and column 2 with an extent of 2 by 2, the places (3, 3), (4, 2) and (4,
        // 3) are skipped here.
        if (cells.at(row, column)) continue;
        const place = { row, column };
        const metadata = set.getMetadata(place);
        const keys = metadata?.keys ?? place;
        const extents = merged?.getExtent(place);
        const grown = extents && growMerged(cells, { ...place, keys }, extents);
        if (grown) {
          drawn.push(grown);
          continue;
        }
        // The element of a typed cell is taken over if the keys match. It isn't filled or added to
        // the fragment, so the field keeps its text and focus.
        const typedElement = this.#typedCell.reuse(keys);
        const cell: GridCell = {
          element: typedElement ?? document.createElement('div'),
          row,
          column,
          rowExtent: extents?.row.extent ?? 1,
          columnExtent: extents?.column.extent ?? 1,
          keys,
          data: set.getData(place),
          record: set.getRecord?.(row),
          metadata: metadata ?? {},
          textWidth: typedElement && Number.POSITIVE_INFINITY,
        };
        if (typedElement && isLauncher(typedElement)) launcher = cell;
        if (!typedElement) {
          fill(cell);
          this.#restoreInput(cell);
          fragment.append(cell.element);
        }
        cells.add(cell);
        drawn.push(cell);
      }
    }
    // One insertion for the whole block, instead of one for each cell.
    frame.cells.layer.append(fragment);
    if (launcher) this.redraw(launcher);
    parts.selection.show(drawn);
    void disableLateControls(drawn);
    return drawn;
  }

  /**
   * Ends every change of the layout, including `draw`, `keepOnly`, `redrawHeaders` and `place`.
   * Parts with a `placed` method are called last, when headers and labels have their positions.
   */
  #placeHeaders(): void {
    this.#places.placeHeaders();
    this.#labels.place((axis) => this.levelSizes(axis));
    const parts: readonly GridPart[] = Object.values(this.host.parts);
    for (const part of parts) part.placed?.();
  }

  #remove(element: Element): void {
    this.#keepFocus(element);
    this.host.clean(element);
    element.remove();
  }

  /**
   * Moves the focus to the scroller when the active cell is removed. Otherwise keys would stop working, even those that
   * scroll.
   */
  #keepFocus(element: Element): void {
    if (containsFocus(element)) this.host.frame.databody.focus({ preventScroll: true });
  }
}

/** Returns the part of a span that is inside a window. */
function clipSpan({ first, end }: GridPlaceRange, index: number, extent: number) {
  // Ends are exclusive. In a window from 10 to 20, a span at 8 with an extent of 5 becomes 10 with
  // an extent of 3. A span at 5 with an extent of 5 only touches the window and gives undefined.
  const from = Math.max(index, first);
  const to = Math.min(index + extent, end);
  return to > from ? { index: from, extent: to - from } : undefined;
}
