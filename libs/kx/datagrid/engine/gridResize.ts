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
  readonly oldDimensions: Readonly<Record<Dimension, number>>;
  readonly newDimensions: Readonly<Record<Dimension, number>>;
  readonly size: string;
}

/** Size for selected rows or columns that aren't drawn. */
type UnseenSize = Pick<Sizable, 'axis' | 'dimension'> & { readonly size: number; readonly change: SizeChange };

/** Lets the user resize columns, rows and the levels of their headers. */
export class GridResize implements ResizePart {
  readonly #finder: SizableFinder;
  readonly #line: ResizeLine;
  /** Cancels the drag in progress and restores the size. */
  #end: (() => void) | undefined;
  /** True if the next click belongs to a drag, which may have ended away from the edge. */
  #shouldIgnoreClick = false;
  readonly #unseen = { row: new UndrawnValues<UnseenSize>(), column: new UndrawnValues<UnseenSize>() };

  constructor(private readonly host: GridHost) {
    this.#finder = new SizableFinder(host);
    this.#line = new ResizeLine(host);
  }

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    const follow = (event: PointerEvent) => {
      if (this.#end) return;
      const dimension = this.#finder.at(event)?.dimension ?? '';
      if (databody.dataset.resize !== dimension) databody.dataset.resize = dimension;
    };
    databody.addEventListener('pointermove', follow, { signal: ended });
    const hold = (event: TouchEvent) => {
      if (this.#end) event.preventDefault();
    };
    databody.addEventListener('touchmove', hold, { passive: false, signal: ended });
  }

  connect(resources: AbortSignal): void {
    resources.addEventListener('abort', () => this.#end?.());
  }

  reset(): void {
    this.#end?.();
    this.#unseen.row.clear();
    this.#unseen.column.clear();
  }

  shift(axis: GridAxis, at: number, by: number): void {
    this.#unseen[axis].shift(at, by);
  }

  reorder(axis: GridAxis): void {
    this.#unseen[axis].reorder();
  }

  applyPendingSize(along: GridAxis, index: number): void {
    const found = this.#unseen[along].take(index);
    const sizable = found && this.#sizableAt(found.axis, index, found.dimension);
    if (!sizable) return;
    this.#keep(sizable, found.size);
    // Listeners may change the grid, which is still being drawn.
    queueMicrotask(() => this.#emitResize(sizable, found.change));
  }

  isOnEdge(event: MouseEvent): boolean {
    const shouldIgnore = this.#shouldIgnoreClick;
    this.#shouldIgnoreClick = false;
    return shouldIgnore || this.#finder.at(event) !== undefined;
  }

  canResize(thing: ActiveItem, dimension: Dimension): boolean {
    return this.#finder.of(thing, dimension) !== undefined;
  }

  start(event: PointerEvent): boolean {
    this.#shouldIgnoreClick = false;
    const sizable = event.button === 0 && !this.#end ? this.#finder.at(event) : undefined;
    if (!sizable) return false;
    const { axis, dimension } = sizable;
    const isWidth = dimension === 'width';
    const isMirrored = isWidth && getReadingDirection() === 'rtl';
    const sign = growsTowardsStart(axis, dimension) === isMirrored ? 1 : -1;
    const before = this.#sizeOf(sizable);
    const limits = limitsOf(this.host, sizable, event.pointerType === 'touch');
    let size = before;
    this.#line.show(sizable);
    const move = ({ pageX, pageY }: PointerEvent) => {
      this.#shouldIgnoreClick = true;
      size = within(before + sign * (isWidth ? pageX - event.pageX : pageY - event.pageY), limits);
      this.#apply([sizable], size);
      this.#line.show(sizable);
    };
    const end = (last?: PointerEvent) => {
      this.#end = undefined;
      this.#line.hide();
      if (!last) this.#apply([sizable], before);
      else if (size !== before) this.#finish(sizable, before, size, last);
    };
    this.#end = followPointer(event, { move, end, canEscape: () => true });
    event.preventDefault();
    return true;
  }

  fit(event: MouseEvent): boolean {
    const sizable = this.#finder.at(event);
    // The edge of a group is also that of its last column, which the user most likely doesn't mean.
    if (!sizable || sizable.level !== undefined || sizable.isLastOfGroup) return false;
    this.#fit(sizable);
    return true;
  }

  fitToContent(thing: ActiveItem, dimension: Dimension): void {
    const sizable = this.#finder.of(thing, dimension);
    if (sizable) this.#fit(sizable);
  }

  resizeBy(thing: ActiveItem, dimension: Dimension, change: number, event?: Event): void {
    const sizable = this.#finder.of(thing, dimension);
    if (!sizable || !Number.isFinite(change)) return;
    const before = this.#sizeOf(sizable);
    const size = within(before + change, limitsOf(this.host, sizable));
    if (size === before) return;
    this.#apply([sizable], size);
    this.#finish(sizable, before, size, event);
  }

  #sizeOf(sizable: Sizable): number {
    const { windows, parts } = this.host;
    const { axis, level } = sizable;
    return level === undefined
      ? windows[indexAxisOf(axis)].sizeOf(lineOf(sizable))
      : (parts.blocks.levelSizes(axis)[level] ?? 0);
  }

  #apply(all: readonly Sizable[], size: number): void {
    const { windows, parts } = this.host;
    for (const sizable of all) {
      this.#keep(sizable, size);
      if (sizable.level === undefined) windows[indexAxisOf(sizable.axis)].resize(lineOf(sizable), size);
    }
    parts.blocks.place();
    parts.viewport.resize();
  }

  /** Stores the size for the next time that the row, column or level is drawn. */
  #keep(sizable: Sizable, size: number): void {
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
  #finish(sizable: Sizable, before: number, after: number, event?: Event): void {
    const { axis, dimension, header } = sizable;
    const { width, height } = header.element.getBoundingClientRect();
    const change = {
      oldDimensions: { width, height, [dimension]: before },
      newDimensions: { width, height, [dimension]: after },
      size: `${after}px`,
    };
    const lines = this.#selectedWith(sizable);
    const all = lines ? this.#onShow(sizable, lines) : [sizable];
    if (lines) {
      const along = indexAxisOf(axis);
      const { [along]: window } = this.host.windows;
      this.#unseen[along].set(lines, { axis, dimension, size: after, change });
      this.#unseen[along].leaveOut({ index: window.first, extent: window.length });
      if (lines.extent === Number.POSITIVE_INFINITY) window.average = after;
      this.#apply(all, after);
    }
    for (const each of all) this.#emitResize(each, change, event);
    void this.host.parts.viewport.fill();
  }

  #emitResize({ axis, header }: Sizable, change: SizeChange, event?: Event): void {
    this.host.emit('resize', event, { axis, header: header.key, ...change });
  }

  #fit(sizable: Sizable): void {
    const { host } = this;
    const axis = indexAxisOf(sizable.axis);
    const most = axis === 'row' ? host.parts.viewport.height : host.parts.viewport.width;
    const lines = this.#selectedWith(sizable);
    for (const each of lines ? this.#onShow(sizable, lines) : [sizable]) {
      if (each.level !== undefined) continue;
      const { least } = limitsOf(host, each);
      // Rows of plain text keep their usual height, which touch input needs.
      const usual = axis === 'row' ? host.sizes.measure('height', each.header.look) : 0;
      const size = Math.max(usual, measureContent(host, axis, lineOf(each)));
      this.#apply([each], within(size, { least, most: Math.max(least, most) }));
    }
    void host.parts.viewport.fill();
  }

  /** Returns the whole rows or columns that are selected together with this one. */
  #selectedWith(sizable: Sizable): Span | undefined {
    const [range, ...others] = this.host.parts.selection.ranges;
    if (sizable.level !== undefined || sizable.isLastOfGroup || !range || others.length > 0) return undefined;
    const [along, line] = [indexAxisOf(sizable.axis), lineOf(sizable)];
    if (!covers(range, wholeLines(along, line, line))) return undefined;
    return { index: range.start[along], extent: range.end[along] - range.start[along] + 1 };
  }

  /** Returns those that are drawn, with their headers on the same side. */
  #onShow({ axis, dimension }: Sizable, { index, extent }: Span): readonly Sizable[] {
    const { first, end } = this.host.windows[indexAxisOf(axis)];
    const start = Math.max(first, index);
    const count = Math.min(end, index + extent) - start;
    return Array.from({ length: count }, (_each, at) => this.#sizableAt(axis, start + at, dimension) ?? []).flat();
  }

  #sizableAt(axis: HeaderAxis, index: number, dimension: Dimension): Sizable | undefined {
    const level = this.host.headers.levelCount(axis) - 1;
    return this.#finder.of({ type: 'header', axis, index, level }, dimension);
  }
}
