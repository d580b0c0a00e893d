import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import type { GridHost } from './host.ts';
import type { ActiveThing, ResizePart } from './parts.ts';
import { measureContent } from './resize/contentSize.ts';
import { type Dimension, growsBack, lineOf, type Sizable, SizableFinder } from './resize/edges.ts';
import { ResizeLine } from './resize/resizeLine.ts';
import { limitsOf, within } from './resize/sizeLimits.ts';
import { indexAxisOf } from './types.ts';

/** Lets the user size columns, rows and the levels of their headers. */
export class GridResize implements ResizePart {
  readonly #finder: SizableFinder;
  readonly #line: ResizeLine;
  /** Ends what is under way and leaves all as it was. */
  #end: (() => void) | undefined;
  /** Whether the click to come belongs to a drag, which may have ended beside the edge. */
  #isClickSpent = false;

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
  }

  isOnEdge(event: MouseEvent): boolean {
    const isSpent = this.#isClickSpent;
    this.#isClickSpent = false;
    return isSpent || this.#finder.at(event) !== undefined;
  }

  canResize(thing: ActiveThing, dimension: Dimension): boolean {
    return this.#finder.of(thing, dimension) !== undefined;
  }

  start(event: PointerEvent): boolean {
    this.#isClickSpent = false;
    const sizable = event.button === 0 && !this.#end ? this.#finder.at(event) : undefined;
    if (!sizable) return false;
    const { axis, dimension } = sizable;
    const isWidth = dimension === 'width';
    const isMirrored = isWidth && getReadingDirection() === 'rtl';
    const sign = growsBack(axis, dimension) === isMirrored ? 1 : -1;
    const before = this.#sizeOf(sizable);
    const limits = limitsOf(this.host, sizable, event.pointerType === 'touch');
    let size = before;
    this.#line.show(sizable);
    const move = ({ pageX, pageY }: PointerEvent) => {
      this.#isClickSpent = true;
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
    this.#end = followPointer(event, { move, end });
    event.preventDefault();
    return true;
  }

  fit(event: MouseEvent): boolean {
    const sizable = this.#finder.at(event);
    // The edge of a group is that of its last column, which is hardly what is meant.
    if (!sizable || sizable.level !== undefined || sizable.isLastOfGroup) return false;
    this.#fit(sizable);
    return true;
  }

  fitToContent(thing: ActiveThing, dimension: Dimension): void {
    const sizable = this.#finder.of(thing, dimension);
    if (sizable) this.#fit(sizable);
  }

  resizeBy(thing: ActiveThing, dimension: Dimension, change: number, event?: Event): void {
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
    const { windows, sizes, parts, headers } = this.host;
    for (const sizable of all) {
      const { axis, dimension, header, level } = sizable;
      const along = indexAxisOf(axis);
      if (level !== undefined) sizes.setLevel(axis, level, size);
      else {
        const index = lineOf(sizable);
        // Where there are headers on both sides, those at the start have the say.
        sizes.set(dimension, (headers.at(along, index) ?? header).key, size);
        windows[along].resize(index, size);
      }
    }
    parts.blocks.place();
    parts.viewport.resize();
  }

  /** Columns or rows that are selected together get the same size. */
  #finish(sizable: Sizable, before: number, after: number, event?: Event): void {
    const { host } = this;
    const { dimension } = sizable;
    const all = this.#selectedWith(sizable);
    const others = all.filter(({ header }) => header !== sizable.header);
    if (others.length > 0) this.#apply(others, after);
    const { width, height } = sizable.header.element.getBoundingClientRect();
    for (const { axis, header } of all) {
      host.tell('resize', event, {
        axis,
        header: header.key,
        oldDimensions: { width, height, [dimension]: before },
        newDimensions: { width, height, [dimension]: after },
        size: `${after}px`,
      });
    }
    void host.parts.viewport.fill();
  }

  #fit(sizable: Sizable): void {
    const { host } = this;
    const axis = indexAxisOf(sizable.axis);
    const most = axis === 'row' ? host.parts.viewport.height : host.parts.viewport.width;
    for (const each of this.#selectedWith(sizable)) {
      if (each.level !== undefined) continue;
      const { least } = limitsOf(host, each);
      // Rows of plain text stay as high as a finger needs them.
      const usual = axis === 'row' ? host.sizes.measure('height', each.header.look) : 0;
      const size = Math.max(usual, measureContent(host, axis, lineOf(each)));
      this.#apply([each], within(size, { least, most: Math.max(least, most) }));
    }
    void host.parts.viewport.fill();
  }

  /** All rows or columns on show that are selected as a whole with this one, or it alone. */
  #selectedWith(sizable: Sizable): readonly Sizable[] {
    const { axis, dimension, level: sizedLevel, isLastOfGroup } = sizable;
    const [range, ...others] = this.host.parts.selection.ranges;
    if (sizedLevel !== undefined || isLastOfGroup || !range || others.length > 0) return [sizable];
    const along = indexAxisOf(axis);
    const across = along === 'row' ? 'column' : 'row';
    const { start, end } = range;
    const line = lineOf(sizable);
    const isWhole = start[across] === 0 && end[across] === Number.POSITIVE_INFINITY;
    if (!isWhole || line < start[along] || line > end[along]) return [sizable];
    const window = this.host.windows[along];
    const first = Math.max(window.first, start[along]);
    const count = Math.min(window.end - 1, end[along]) - first + 1;
    const type = 'header' as const;
    const level = this.host.headers.levelCount(axis) - 1;
    return Array.from({ length: count }, (_each, at) => first + at).flatMap(
      (index) => this.#finder.of({ type, axis, index, level }, dimension) ?? [],
    );
  }
}
