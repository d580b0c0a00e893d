/*
 * Resizes columns, rows and header levels by dragging an edge, by a given amount or by fitting the
 * content. A pointer position or grid item is first resolved to a `Sizable`. Then a size within
 * the limits is stored and laid out. Drags and single steps end in `#finish`, which extends the
 * size to the selected lines and emits the events. Selected lines outside the window wait by index
 * until `applyPendingSize` is called for them, so index changes must be passed to `shift` and
 * `reorder`. `#cancelDrag` marks a drag in progress and blocks a second one.
 */
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { GridAxis } from '../../providers/gridContract.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import type { HeaderAxis } from '../contexts.ts';
import { covers, wholeLines } from './cellRanges.ts';
import type { Span } from './drawing/spans.ts';
import type { GridHost } from './host.ts';
import type { ActiveItem, ResizePart } from './parts.ts';
import { measureContent } from './resize/contentSize.ts';
import { type Dimension, growsTowardsStart, lineOf, type Sizable, SizableFinder } from './resize/edges.ts';
import { ResizeLine } from './resize/resizeLine.ts';
import { limitsOf, within } from './resize/sizeLimits.ts';
import { UndrawnValues } from './resize/undrawnValues.ts';
import { indexAxisOf } from './types.ts';

/** Change of a size, as reported to the application. */
interface SizeChange {
  /**
   * Both records are in pixels and differ only in the resized dimension. The other dimension is
   * that of the header element.
   */
  readonly oldDimensions: Readonly<Record<Dimension, number>>;
  readonly newDimensions: Readonly<Record<Dimension, number>>;
  readonly size: string;
}

/** Size for selected rows or columns that aren't drawn. */
type UndrawnSize = Pick<Sizable, 'axis' | 'dimension'> & { readonly size: number; readonly change: SizeChange };

/** Lets the user resize columns, rows and the levels of their headers. */
export class GridResize implements ResizePart {
  readonly #finder: SizableFinder;
  readonly #line: ResizeLine;
  /** Cancels the drag in progress and restores the size. */
  #cancelDrag: (() => void) | undefined;
  /** True if the next click belongs to a drag, which may have ended away from the edge. */
  #shouldIgnoreClick = false;
  /**
   * Sizes wait by row or column index, so headers at the start and at the end of the grid share
   * one store. Each value keeps the header axis on which the user resized.
   */
  readonly #undrawnSizes = { row: new UndrawnValues<UndrawnSize>(), column: new UndrawnValues<UndrawnSize>() };

  constructor(private readonly host: GridHost) {
    this.#finder = new SizableFinder(host);
    this.#line = new ResizeLine(host);
  }

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    // Leaves the cursor alone during a drag, when the pointer may be away from the edge. Otherwise
    // the attribute names the dimension, or is empty away from edges, and is written only when it
    // changes.
    const showCursor = (event: PointerEvent) => {
      if (this.#cancelDrag) return;
      const dimension = this.#finder.at(event)?.dimension ?? '';
      if (databody.dataset.resize !== dimension) databody.dataset.resize = dimension;
    };
    databody.addEventListener('pointermove', showCursor, { signal: ended });
    // Without this, the browser could take over the touch for scrolling and cut off the pointer
    // events of the drag. The listener can't be passive, since `preventDefault` has no effect in
    // passive listeners.
    const preventScrolling = (event: TouchEvent) => {
      if (this.#cancelDrag) event.preventDefault();
    };
    databody.addEventListener('touchmove', preventScrolling, { passive: false, signal: ended });
  }

  connect(resources: AbortSignal): void {
    resources.addEventListener('abort', () => this.#cancelDrag?.());
  }

  reset(): void {
    this.#cancelDrag?.();
    this.#undrawnSizes.row.clear();
    this.#undrawnSizes.column.clear();
  }

  /**
   * Waiting sizes belong to an index, so they have to move along with their lines. Otherwise a
   * size would be applied to the wrong row or column.
   */
  shift(axis: GridAxis, at: number, by: number): void {
    this.#undrawnSizes[axis].shift(at, by);
  }

  reorder(axis: GridAxis): void {
    this.#undrawnSizes[axis].reorder();
  }

  /**
   * Does nothing if no size waits for the index or the line can't be resized. Only stores the size
   * and, unlike `#resizeAll`, touches neither the window nor the layout.
   */
  applyPendingSize(axis: GridAxis, index: number): void {
    const found = this.#undrawnSizes[axis].take(index);
    const sizable = found && this.#sizableAt(found.axis, index, found.dimension);
    if (!sizable) return;
    this.#storeSize(sizable, found.size);
    // Notifies listeners later, since they may change the grid, which is still being drawn.
    queueMicrotask(() => this.#emitResize(sizable, found.change));
  }

  /**
   * Reading the flag also clears it, so a drag suppresses one click at most. A second call for the
   * same click could give a different answer.
   */
  isOnEdge(event: MouseEvent): boolean {
    const shouldIgnore = this.#shouldIgnoreClick;
    this.#shouldIgnoreClick = false;
    return shouldIgnore || this.#finder.at(event) !== undefined;
  }

  canResize(item: ActiveItem, dimension: Dimension): boolean {
    return this.#finder.of(item, dimension) !== undefined;
  }

  /**
   * Returns whether a drag has begun. During the drag, `move` applies sizes without emitting
   * events. `end` gets the last event on release but none on cancellation, and so chooses between
   * `#finish` and the previous size.
   */
  start(event: PointerEvent): boolean {
    this.#shouldIgnoreClick = false;
    const sizable = event.button === 0 && !this.#cancelDrag ? this.#finder.at(event) : undefined;
    if (!sizable) return false;
    const { axis, dimension } = sizable;
    const isWidth = dimension === 'width';
    const isMirrored = isWidth && getReadingDirection() === 'rtl';
    // The sign is 1 if moving right or down enlarges the item. With a size of 100 and a pointer
    // that moves from x 400 to 430, 1 gives 130 and -1 gives 70, before the limits apply.
    // Right-to-left reading flips the sign for widths only.
    const sign = growsTowardsStart(axis, dimension) === isMirrored ? 1 : -1;
    const previousSize = this.#sizeOf(sizable);
    const limits = limitsOf(this.host, sizable, event.pointerType === 'touch');
    let size = previousSize;
    this.#line.show(sizable);
    const move = ({ pageX, pageY }: PointerEvent) => {
      this.#shouldIgnoreClick = true;
      // Computed from the start of the drag, not from the last step. After the pointer has
      // overshot a limit, the size therefore changes again only once the pointer is back within
      // range.
      size = within(previousSize + sign * (isWidth ? pageX - event.pageX : pageY - event.pageY), limits);
      this.#resizeAll([sizable], size);
      this.#line.show(sizable);
    };
    // A release at the initial size emits nothing, but the click is still ignored if the pointer
    // has moved.
    const end = (last?: PointerEvent) => {
      // Cleared before `#finish` emits events, so a listener that resets the grid finds no drag to
      // cancel.
      this.#cancelDrag = undefined;
      this.#line.hide();
      if (!last) this.#resizeAll([sizable], previousSize);
      else if (size !== previousSize) this.#finish(sizable, previousSize, size, last);
    };
    this.#cancelDrag = followPointer(event, { move, end, canEscape: () => true });
    event.preventDefault();
    return true;
  }

  fit(event: MouseEvent): boolean {
    const sizable = this.#finder.at(event);
    // The edge of a group's header is also the edge of the group's last column, but the user most likely doesn't mean
    // that column.
    if (!sizable || sizable.level !== undefined || sizable.isLastOfGroup) return false;
    this.#fit(sizable);
    return true;
  }

  fitToContent(item: ActiveItem, dimension: Dimension): void {
    const sizable = this.#finder.of(item, dimension);
    if (sizable) this.#fit(sizable);
  }

  /**
   * Ends like a drag, with the same handling of selected lines. With a size of 35, a minimum of 30
   * and a change of -20, the result is 30. Repeating the call changes nothing and emits no event.
   * NaN and infinite changes are ignored.
   */
  resizeBy(item: ActiveItem, dimension: Dimension, change: number, event?: Event): void {
    const sizable = this.#finder.of(item, dimension);
    if (!sizable || !Number.isFinite(change)) return;
    const previousSize = this.#sizeOf(sizable);
    const size = within(previousSize + change, limitsOf(this.host, sizable));
    if (size === previousSize) return;
    this.#resizeAll([sizable], size);
    this.#finish(sizable, previousSize, size, event);
  }

  #sizeOf(sizable: Sizable): number {
    const { windows, parts } = this.host;
    const { axis, level } = sizable;
    // Lines take their size from the window, header levels from the blocks. A level without a
    // known size counts as 0.
    return level === undefined
      ? windows[indexAxisOf(axis)].sizeOf(lineOf(sizable))
      : (parts.blocks.levelSizes(axis)[level] ?? 0);
  }

  #resizeAll(all: readonly Sizable[], size: number): void {
    const { windows, parts } = this.host;
    for (const sizable of all) {
      this.#storeSize(sizable, size);
      if (sizable.level === undefined) windows[indexAxisOf(sizable.axis)].resize(lineOf(sizable), size);
    }
    // Runs once after the loop, so that many selected lines cost a single layout.
    parts.blocks.place();
    parts.viewport.resize();
  }

  /** Stores the size for the next time that the row, column or level is drawn. */
  #storeSize(sizable: Sizable, size: number): void {
    const { sizes, headers } = this.host;
    const { axis, dimension, header, level } = sizable;
    if (level !== undefined) sizes.setLevel(axis, level, size);
    // If there are headers on both sides, the size is stored for the key of the start header.
    else sizes.set(dimension, (headers.at(indexAxisOf(axis), lineOf(sizable)) ?? header).key, size);
  }

  /**
   * Gives all rows or columns that are selected together the same size. Those that aren't drawn get it when they come
   * into view.
   */
  #finish(sizable: Sizable, previousSize: number, newSize: number, event?: Event): void {
    const { axis, dimension, header } = sizable;
    const { width, height } = header.element.getBoundingClientRect();
    // The element can be measured only once, so the resized dimension is overwritten with the
    // known sizes. A column header 32 high, dragged from 100 to 130, reports 100 by 32, then 130
    // by 32, and a size of `130px`.
    const change = {
      oldDimensions: { width, height, [dimension]: previousSize },
      newDimensions: { width, height, [dimension]: newSize },
      size: `${newSize}px`,
    };
    const lines = this.#findSelectedLines(sizable);
    // A sizable without selected lines has already been resized by the caller, so only its event
    // is left to emit.
    const all = lines ? this.#findDrawn(sizable, lines) : [sizable];
    if (lines) {
      const indexAxis = indexAxisOf(axis);
      const { [indexAxis]: window } = this.host.windows;
      // Registers the whole span and then takes out the window's part, which is resized directly
      // below. The change is kept with the size, so that the event can follow when a line is
      // drawn.
      this.#undrawnSizes[indexAxis].set(lines, { axis, dimension, size: newSize, change });
      this.#undrawnSizes[indexAxis].forget({ index: window.first, extent: window.length });
      // An endless selection gives this size to all its lines, so the average has to follow.
      if (lines.extent === Number.POSITIVE_INFINITY) window.average = newSize;
      this.#resizeAll(all, newSize);
    }
    for (const each of all) this.#emitResize(each, change, event);
    void this.host.parts.viewport.fill();
  }

  #emitResize({ axis, header }: Sizable, change: SizeChange, event?: Event): void {
    this.host.emit('resize', event, { axis, header: header.key, ...change });
  }

  /**
   * Measures each drawn line on its own, so selected lines can end up with different sizes.
   * Selected lines that aren't drawn keep their size, and no resize event is emitted.
   */
  #fit(sizable: Sizable): void {
    const { host } = this;
    const axis = indexAxisOf(sizable.axis);
    const maximum = axis === 'row' ? host.parts.viewport.height : host.parts.viewport.width;
    const lines = this.#findSelectedLines(sizable);
    for (const each of lines ? this.#findDrawn(sizable, lines) : [sizable]) {
      if (each.level !== undefined) continue;
      const { minimum } = limitsOf(host, each);
      // Rows of plain text keep their usual height, which touch input needs.
      const usualHeight = axis === 'row' ? host.sizes.measure('height', each.header.look) : 0;
      const size = Math.max(usualHeight, measureContent(host, axis, lineOf(each)));
      // The minimum wins over the viewport. With a viewport of 200 and a minimum of 250, the
      // maximum becomes 250 instead of contradicting the minimum.
      this.#resizeAll([each], within(size, { minimum, maximum: Math.max(minimum, maximum) }));
    }
    void host.parts.viewport.fill();
  }

  /** Returns the whole rows or columns that are selected together with this one. */
  #findSelectedLines(sizable: Sizable): Span | undefined {
    // Several ranges, or a range that doesn't cover the line from end to end, leave the resize to
    // the one line.
    const [range, ...others] = this.host.parts.selection.ranges;
    if (sizable.level !== undefined || sizable.isLastOfGroup || !range || others.length > 0) return undefined;
    const [indexAxis, line] = [indexAxisOf(sizable.axis), lineOf(sizable)];
    if (!covers(range, wholeLines(indexAxis, line, line))) return undefined;
    // The end of a range is inclusive, so rows 3 to 7 give an extent of 5. An infinite end gives
    // an infinite extent.
    return { index: range.start[indexAxis], extent: range.end[indexAxis] - range.start[indexAxis] + 1 };
  }

  /** Returns the drawn rows or columns of a span. */
  #findDrawn({ axis, dimension }: Sizable, { index, extent }: Span): readonly Sizable[] {
    const { first, end } = this.host.windows[indexAxisOf(axis)];
    const start = Math.max(first, index);
    // With a window from 10 up to but excluding 30, a span of 10 lines from 25 gives 5. A span
    // outside the window gives a count of zero or less, for which `Array.from` returns an empty
    // array.
    const count = Math.min(end, index + extent) - start;
    return Array.from({ length: count }, (_each, at) => this.#sizableAt(axis, start + at, dimension) ?? []).flat();
  }

  #sizableAt(axis: HeaderAxis, index: number, dimension: Dimension): Sizable | undefined {
    const level = this.host.headers.levelCount(axis) - 1;
    return this.#finder.of({ type: 'header', axis, index, level }, dimension);
  }
}
