/*
 * Draws blocks of fetched data as absolutely measured elements, one per cell or header, and trims
 * or clears them again. Drawing a block first makes its headers, then measures each row or column
 * to extend the windows, then makes the cells, and finally positions everything from those
 * windows. The stores of cells and headers on the host are the shared record of what is on show:
 * drawing looks there for neighbours to enlarge, and trimming deletes from there whatever left the
 * windows. Pixel positions are relative to an origin that is set only when everything is drawn
 * anew.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace, HeaderSet } from '../../providers/older/gridContract.ts';
import { gridClass, headerClassOf } from '../classes.ts';
import type { CellContext, HeaderAxis, HeaderContext } from '../contexts.ts';
import { applyRule, insertDrawn, insertText, valueIn } from './drawing.ts';
import type { Block } from './fetches.ts';
import type { GridHost } from './host.ts';
import type { BlocksPart, GridPlaceRange, Side } from './parts.ts';
import { endOf, type GridCell, type GridHeader, indexAxisOf } from './types.ts';

/**
 * One axis of a merged cell, counted from the place that was asked for. A cell of three rows that
 * began one row earlier could have an extent of 2 here, with `more.before` set.
 */
interface CellExtents {
  readonly extent: number;
  /**
   * Tells that the cell also goes on outside the reported extent. #grow looks for an element on a
   * side only if its flag is set, so equal cells side by side are not joined by mistake.
   */
  readonly more?: { readonly before?: boolean; readonly after?: boolean };
}

/** Sets with merged cells tell how far each goes. */
interface MergedCells {
  getExtent(place: GridPlace<number>): GridPlace<CellExtents>;
}

/**
 * Tests for the method itself, so a set without it is drawn with an extent of 1 for every cell.
 */
const hasExtents = (set: object): set is MergedCells => 'getExtent' in set && typeof set.getExtent === 'function';

/** Draws cells and headers, and takes them away again. */
export class GridBlocks implements BlocksPart {
  /** Where the layers begin in the data, so that places on them stay small. */
  readonly #origin = { row: 0, column: 0 };

  constructor(private readonly host: GridHost) {}

  /**
   * Leaves the origin alone, because drawing with side 'all' sets it on both axes before anything
   * is placed.
   */
  reset(): void {
    this.clear();
  }

  /**
   * Adds a block on one side of what is drawn, or replaces everything with 'all'. Only the axis
   * that grows gets new headers and lengths; the other one already has them. `at` matters only for
   * 'all', where it is passed on to the jump of each window.
   */
  draw(block: Block, side: Side, at?: GridPlace<number>): void {
    const { windows, sizes } = this.host;
    if (side === 'all') this.clear();
    const drawsRows = side === 'all' || side === 'rowsAfter' || side === 'rowsBefore';
    const drawsColumns = side === 'all' || side === 'columnsAfter' || side === 'columnsBefore';
    const axes: readonly GridAxis[] = [
      ...(drawsRows ? ['row' as const] : []),
      ...(drawsColumns ? ['column' as const] : []),
    ];
    for (const axis of axes) {
      const window = windows[axis];
      const start = block.cells.getStart(axis);
      // Headers can exist without any cells, so the larger count decides. With 0 columns of cells
      // and 5 column headers, 5 lengths are still measured.
      const count = Math.max(block.cells.getCount(axis), block.headers[axis]?.start?.getCount() ?? 0);
      const isBefore = side === 'rowsBefore' || side === 'columnsBefore';
      if (side === 'all') {
        window.jump(start, at?.[axis]);
        this.#origin[axis] = window.startPixel;
      }
      const headers = block.headers[axis];
      // Headers have to be drawn before the lengths are taken, since #measure looks for them in
      // the store first.
      this.#drawHeaders(axis, headers?.start, start, count, isBefore);
      this.#drawHeaders(endOf[axis], headers?.end, start, count, isBefore);
      const lengths = Array.from({ length: count }, (_each, at) => this.#measure(axis, start + at, block));
      const seen = lengths.reduce((sum, length) => sum + length, 0);
      // The check for a count above 0 avoids a division by zero when the block is empty.
      if (side === 'all' && count > 0) {
        // What the first ones are like, the others most likely are too.
        window.average = seen / count;
        // Jumps again now that the average is known: 40 rows of 1200 pixels in all give 30 each.
        // The start pixel may differ from that of the first jump, so the origin has to be read
        // again too.
        window.jump(start, at?.[axis]);
        this.#origin[axis] = window.startPixel;
      }
      // The lengths are in ascending order of index on both sides, even though headers before the
      // window are drawn in reverse.
      if (isBefore) window.prepend(lengths);
      else window.append(lengths);
    }
    sizes.forgetClasses();
    this.#drawCells(block);
    // Has to come last, because positions are read from the windows, which only now include the
    // new lengths. Elements drawn earlier are placed again as well.
    this.place();
  }

  /**
   * Trims the windows first and then fits cells and headers to them, since `cut` reads the new
   * bounds. The end of each range is exclusive.
   */
  keepOnly(rows: GridPlaceRange, columns: GridPlaceRange): void {
    const { cells, windows } = this.host;
    const trim = (axis: GridAxis, { first, end }: GridPlaceRange) => {
      const window = windows[axis];
      window.dropStart(Math.max(0, Math.min(first, window.end) - window.first));
      window.dropEnd(Math.max(0, window.end - Math.max(end, window.first)));
    };
    trim('row', rows);
    trim('column', columns);
    // Iterates over a copy, because cells are deleted and changed inside the loop.
    for (const cell of [...cells.all()]) {
      const [down, across] = [
        cut(cell.row, cell.rowExtent, windows.row),
        cut(cell.column, cell.columnExtent, windows.column),
      ];
      // A cell has to remain on both axes. If only part of a merged cell remains, its element is
      // kept and its extents shrink.
      if (!down || !across) {
        this.#remove(cell.element);
        cells.delete(cell);
      } else if (down.extent !== cell.rowExtent || across.extent !== cell.columnExtent) {
        cells.change(cell, {
          row: down.index,
          rowExtent: down.extent,
          column: across.index,
          columnExtent: across.extent,
        });
      }
    }
    for (const axis of ['row', 'column', 'rowEnd', 'columnEnd'] as const) this.#trimHeaders(axis);
  }

  redraw(cell: GridCell): void {
    // Cleans up while the old content is still in the element; replacing the children first would
    // leave nothing there to find.
    this.host.clean(cell.element);
    cell.element.replaceChildren();
    this.#fill(cell);
  }

  /**
   * Positions everything on show from the windows. Can be called repeatedly, since unchanged edges
   * are not written again.
   */
  place(): void {
    const { cells, headers, windows } = this.host;
    const { row: rows, column: columns } = windows;
    const [top, left] = [this.#origin.row, this.#origin.column];
    const across = new Map<number, readonly [start: number, size: number]>();
    for (const { element, row, column, rowExtent, columnExtent } of cells.all()) {
      // Cells of one column share their horizontal span, so it is computed once and kept. The key
      // packs both numbers: column 3 with an extent of 2 gives 3074.
      const key = column * 1024 + columnExtent;
      const [start, size] = across.get(key) ?? spanOf(columns, column, columnExtent);
      across.set(key, [start, size]);
      const [from, height] = spanOf(rows, row, rowExtent);
      set(element, {
        insetBlockStart: from - top,
        insetInlineStart: start - left,
        blockSize: height,
        inlineSize: size,
      });
    }
    for (const axis of ['row', 'column', 'rowEnd', 'columnEnd'] as const) {
      const isRow = indexAxisOf(axis) === 'row';
      const window = isRow ? rows : columns;
      const levels = this.levelSizes(axis);
      for (const { element, index, extent, level, depth } of headers.of(axis)) {
        const [start, size] = spanOf(window, index, extent);
        // With levels of 30, 20 and 25 pixels, a header at level 1 with a depth of 2 starts at 30
        // and is 45 thick.
        const before = levels.slice(0, level).reduce((sum, each) => sum + each, 0);
        const thickness = levels.slice(level, level + depth).reduce((sum, each) => sum + each, 0);
        set(
          element,
          isRow
            ? { insetBlockStart: start - top, insetInlineStart: before, blockSize: size, inlineSize: thickness }
            : { insetBlockStart: before, insetInlineStart: start - left, blockSize: thickness, inlineSize: size },
        );
      }
    }
  }

  /** Where the layers stand in the data. */
  get origin(): { readonly row: number; readonly column: number } {
    // This is the live object, so a reference kept by a caller shows new values after the next
    // full drawing.
    return this.#origin;
  }

  /** How thick each level of the headers of an axis is. */
  levelSizes(axis: HeaderAxis): readonly number[] {
    const { headers, sizes } = this.host;
    const dimension = indexAxisOf(axis) === 'row' ? 'width' : 'height';
    return Array.from({ length: headers.levelCount(axis) }, (_each, level) => {
      const known = sizes.get(dimension, `${axis} ${level}`);
      // A header that spans several levels would give their sum, so only one with a depth of 1 can
      // serve as a sample. Without a known size or a sample, the level counts as 0.
      const sample = headers.level(axis, level).find(({ depth }) => depth === 1);
      return known ?? (sample ? sizes.measure(dimension, this.#probeOf(sample)) : 0);
    });
  }

  contextOf(cell: GridCell): CellContext {
    const { root, read, parts } = this.host;
    const { row, column, rowExtent, columnExtent, keys, data, metadata, element } = cell;
    const edited = parts.editing.cell;
    // The metadata is spread first, so the fields named after it win if both have the same name.
    return {
      ...metadata,
      componentElement: root,
      datasource: read('data'),
      parentElement: element,
      indexes: { row, column },
      keys,
      cell: data,
      data: valueIn(data),
      mode: edited?.row === row && edited.column === column ? 'edit' : 'navigation',
      extents: { row: rowExtent, column: columnExtent },
    };
  }

  contextOfHeader(header: GridHeader): HeaderContext {
    const { root, read } = this.host;
    const { axis, index, level, extent, depth, key, data, metadata, element } = header;
    const place = { axis, index, level, extent, depth, key, data: valueIn(data) };
    // As for cells, the metadata comes first and cannot replace the fields that follow.
    return { ...metadata, componentElement: root, datasource: read('data'), parentElement: element, ...place };
  }

  clear(): void {
    const { cells, headers, frame } = this.host;
    for (const region of [frame.cells, ...Object.values(frame.headers)]) {
      // Each layer is cleaned before its children go, and the stores are emptied after that, so
      // that no entry outlives its element.
      this.host.clean(region.layer);
      region.layer.replaceChildren();
    }
    cells.clear();
    for (const axis of ['row', 'column', 'rowEnd', 'columnEnd'] as const) headers.clear(axis);
  }

  /** Of the innermost header or, without any, of what would be one. */
  #measure(axis: GridAxis, index: number, { cells }: Block): number {
    const { headers, sizes, read } = this.host;
    const dimension = axis === 'row' ? 'height' : 'width';
    // The header at the start is preferred to the one at the end. If neither side has one for this
    // index, a probe with the same classes and style is measured instead.
    const header = headers.at(axis, index) ?? headers.at(endOf[axis], index);
    if (header) return sizes.find(dimension, header.key, header.element);
    const other = axis === 'row' ? 'column' : 'row';
    // The computed name replaces one of the two starts: for row 7 of a block whose columns start
    // at 2, the place is row 7, column 2.
    const place = { row: cells.getStart('row'), column: cells.getStart('column'), [axis]: index };
    // Without cells on the other axis there is no metadata to ask for, so the index serves as the
    // key.
    const key = cells.getCount(other) > 0 ? cells.getMetadata(place)?.keys[axis] : index;
    const probe = document.createElement('div');
    const options = read('header')?.[axis];
    const context = () => ({ axis, index, key, level: 0, extent: 0, depth: 1, data: undefined });
    const className = applyRule(options?.className, context);
    probe.className = [gridClass.headerCell, headerClassOf[axis], className].filter(Boolean).join(' ');
    probe.style.cssText = applyRule(options?.style, context) ?? '';
    return sizes.find(dimension, key, probe);
  }

  #drawHeaders(
    axis: HeaderAxis,
    set: HeaderSet | null | undefined,
    start: number,
    count: number,
    isBefore: boolean,
  ): void {
    if (!set || set.getLevelCount() === 0) return;
    const fragment = document.createDocumentFragment();
    const indexes = Array.from({ length: Math.min(count, set.getCount()) }, (_each, at) => start + at);
    // Goes from the window outwards. For indexes 8 and 9 before a header at 10, 9 comes first, so
    // that each finds its neighbour already in the store.
    for (const index of isBefore ? indexes.reverse() : indexes) this.#drawIndex(axis, set, index, isBefore, fragment);
    // Appending is right for both sides, because `place` sets the position and the order of the
    // elements doesn't matter for it.
    this.host.frame.headers[axis].layer.append(fragment);
  }

  /** All levels over one row or column. An outer header may go on from the one beside it. */
  #drawIndex(axis: HeaderAxis, set: HeaderSet, index: number, isBefore: boolean, place: DocumentFragment): void {
    const { headers } = this.host;
    const count = set.getLevelCount();
    let isContinued = true;
    for (let level = 0; level < count; ) {
      const depth = Math.max(1, set.getDepth(index, level));
      const metadata = set.getMetadata(index, level) ?? { key: index };
      const others = headers.level(axis, level);
      // The store keeps headers of a level in order, as `isBefore` is passed on when adding, so
      // the nearest one is at the end that is being extended.
      const neighbour = isBefore ? others[0] : others.at(-1);
      const isBeside =
        neighbour && (isBefore ? neighbour.index === index + 1 : neighbour.index + neighbour.extent === index);
      const isOuter = level + depth < count;
      // Once an outer level starts a new header, all levels inside it do too, even if their keys
      // are equal. The innermost level is never joined, so each row or column keeps a header of
      // its own to be measured.
      isContinued &&= isOuter && isBeside === true && equals(neighbour?.key, metadata.key);
      if (isContinued && neighbour) {
        // A header at 3 with an extent of 2 reaches 5, so index 5 makes its extent 3. Its content
        // is not drawn again. On the other side the index has to move along with the extent.
        neighbour.extent++;
        if (isBefore) neighbour.index--;
      } else {
        const element = document.createElement('div');
        const data = set.getData(index, level);
        const header: GridHeader = { element, axis, index, extent: 1, level, depth, key: metadata.key, data, metadata };
        this.#fillHeader(header);
        headers.add(header, isBefore);
        place.append(element);
      }
      // Skips the levels that the header covers: a depth of 2 at level 0 leads straight to level
      // 2.
      level += depth;
    }
  }

  #fillHeader(header: GridHeader): void {
    const { read, drawTemplate, parts } = this.host;
    const { element, axis, data } = header;
    const options = read('header')?.[axis];
    const context = () => this.contextOfHeader(header);
    const isEnd = axis === 'rowEnd' || axis === 'columnEnd';
    const className = applyRule(options?.className, context);
    element.id = getUniqueId();
    element.className = [isEnd ? gridClass.endHeaderCell : gridClass.headerCell, headerClassOf[axis], className]
      .filter(Boolean)
      .join(' ');
    const style = applyRule(options?.style, context);
    // Replaces the whole inline style, so it has to happen before `place` writes the edges.
    if (style) element.style.cssText = style;
    const slots = [options?.template, `${axis}HeaderTemplate`];
    // A renderer takes precedence over templates, and the plain data is the last resort.
    if (options?.renderer) insertDrawn(element, options.renderer(context()));
    else {
      const nodes = drawTemplate(slots, context);
      if (nodes) element.append(...nodes);
      else insertText(element, data);
    }
    parts.sorting.decorate(header);
  }

  /** Looks like the header, without what is in it. */
  #probeOf({ element }: GridHeader): HTMLElement {
    return element;
  }

  #drawCells({ cells: set, rows, columns }: Block): void {
    const { cells, frame, parts } = this.host;
    const [firstRow, firstColumn] = [set.getStart('row'), set.getStart('column')];
    const fragment = document.createDocumentFragment();
    const drawn: GridCell[] = [];
    const merged = hasExtents(set) ? set : undefined;
    // The set may hold fewer cells than were requested, so the smaller count limits the loops.
    const [rowCount, columnCount] = [
      Math.min(rows.count, set.getCount('row')),
      Math.min(columns.count, set.getCount('column')),
    ];
    for (let row = firstRow; row < firstRow + rowCount; row++) {
      for (let column = firstColumn; column < firstColumn + columnCount; column++) {
        // Leaves places alone that already have a cell in the store, so none is drawn twice where
        // blocks overlap.
        if (cells.at(row, column)) continue;
        const place = { row, column };
        const extents = merged?.getExtent(place);
        // If a cell on show was enlarged instead, no element is made and the selection has nothing
        // new to show.
        if (extents && this.#grow(place, extents)) continue;
        const metadata = set.getMetadata(place);
        const cell: GridCell = {
          element: document.createElement('div'),
          row,
          column,
          rowExtent: extents?.row.extent ?? 1,
          columnExtent: extents?.column.extent ?? 1,
          keys: metadata?.keys ?? place,
          data: set.getData(place),
          metadata: metadata ?? {},
        };
        this.#fill(cell);
        cells.add(cell);
        drawn.push(cell);
        fragment.append(cell.element);
      }
    }
    frame.cells.layer.append(fragment);
    // Runs after the new cells are in the store and in the layer.
    parts.selection.show(drawn);
  }

  /** A merged cell that goes on from one on show makes that one larger. */
  #grow({ row, column }: GridPlace<number>, extents: GridPlace<CellExtents>): boolean {
    const { cells } = this.host;
    const [down, across] = [extents.row, extents.column];
    const above = down.more?.before ? cells.at(row - 1, column) : undefined;
    const beside = across.more?.before ? cells.at(row, column - 1) : undefined;
    const below = down.more?.after ? cells.at(row + down.extent, column) : undefined;
    const behind = across.more?.after ? cells.at(row, column + across.extent) : undefined;
    // Only the first match grows, in the order above, beside, below, behind.
    if (above) cells.change(above, { rowExtent: above.rowExtent + down.extent });
    else if (beside) cells.change(beside, { columnExtent: beside.columnExtent + across.extent });
    else if (below) cells.change(below, { row, rowExtent: below.rowExtent + down.extent });
    else if (behind) cells.change(behind, { column, columnExtent: behind.columnExtent + across.extent });
    return Boolean(above ?? beside ?? below ?? behind);
  }

  #fill(cell: GridCell): void {
    const { read, drawTemplate } = this.host;
    const { element } = cell;
    const options = read('cell');
    const context = () => this.contextOf(cell);
    const className = applyRule(options?.className, context);
    const bands = read('bandingInterval');
    // One axis is enough. With an interval of 3, rows 0 to 2 are plain, 3 to 5 banded and 6 to 8
    // plain again; a missing or zero interval gives no bands.
    const isBanded = isInBand(cell.row, bands?.row) || isInBand(cell.column, bands?.column);
    // Keeps the id when a cell is redrawn, so references to it stay valid.
    element.id ||= getUniqueId();
    element.className = [gridClass.cell, isBanded && gridClass.banded, className].filter(Boolean).join(' ');
    const style = applyRule(options?.style, context);
    if (style) element.style.cssText = style;
    if (options?.renderer) {
      insertDrawn(element, options.renderer(context()));
      return;
    }
    const nodes = drawTemplate([options?.template, 'cellTemplate'], context);
    if (nodes) element.append(...nodes);
    else insertText(element, cell.data);
  }

  #trimHeaders(axis: HeaderAxis): void {
    const { headers, windows } = this.host;
    const window = windows[indexAxisOf(axis)];
    for (const header of headers.of(axis)) {
      // A header that is partly outside keeps its element and takes over the index and extent that
      // are left.
      const left = cut(header.index, header.extent, window);
      if (left) Object.assign(header, left);
      else {
        this.#remove(header.element);
        headers.delete(header);
      }
    }
  }

  #remove(element: HTMLElement): void {
    this.host.clean(element);
    element.remove();
  }
}

/** Every second stretch of so many rows or columns. */
const isInBand = (index: number, interval: number | null | undefined) =>
  Boolean(interval && interval > 0 && Math.floor(index / interval) % 2 === 1);

/**
 * The type of the row window, used for columns as well.
 */
type Window = GridHost['windows']['row'];

/** What is left of something in a window. */
function cut(index: number, extent: number, { first, end }: Window) {
  // With a window from 10 to 50, something at 8 with an extent of 4 becomes index 10 with an
  // extent of 2. Something that ends at exactly 10 leaves nothing, so the result is undefined.
  const from = Math.max(index, first);
  const to = Math.min(index + extent, end);
  return to > from ? { index: from, extent: to - from } : undefined;
}

function spanOf(window: Window, index: number, extent: number): readonly [start: number, size: number] {
  const start = window.placeOf(index);
  // The size is the distance between two places, so neighbouring spans meet without a gap: places
  // of 120 and 180 give a start of 120 and a size of 60.
  return [start, window.placeOf(index + extent) - start];
}

/**
 * Logical names follow the writing direction, so the inline start is the right edge in a
 * right-to-left grid.
 */
type Edges = 'insetBlockStart' | 'insetInlineStart' | 'blockSize' | 'inlineSize';

/** Writes only what changed, so that the browser has less to lay out. */
function set({ style }: HTMLElement, edges: Readonly<Record<Edges, number>>): void {
  for (const name of ['insetBlockStart', 'insetInlineStart', 'blockSize', 'inlineSize'] as const) {
    const value = `${edges[name]}px`;
    if (style[name] !== value) style[name] = value;
  }
}
