import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { GridAxis } from '../../providers/older/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';
import { applyRule } from './drawing.ts';
import type { GridHost } from './host.ts';
import type { ResizePart } from './parts.ts';
import { type GridHeader, indexAxisOf } from './types.ts';

/** How near to an edge a pointer has to be. Fingers are less exact. */
const reach = { mouse: 5, touch: 16 };
const resizedClass = 'kx-datagrid-resized';

/** What an edge moves: the last row or column before it, or the level of the headers that ends there. */
interface Edge {
  readonly header: GridHeader;
  readonly dimension: 'width' | 'height';
  /** Undefined where it sizes a level. */
  readonly index?: number;
}

const dimensionOf = (axis: GridAxis) => (axis === 'row' ? 'height' : 'width');

/** Lets the user size columns, rows and the levels of their headers. */
export class GridResize implements ResizePart {
  #end: (() => void) | undefined;

  constructor(private readonly host: GridHost) {}

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    const follow = (event: PointerEvent) => {
      const header = this.#end ? undefined : this.host.headers.around(event.target);
      if (!header) return;
      const edge = this.#find(event);
      header.element.style.cursor = edge ? (edge.dimension === 'width' ? 'col-resize' : 'row-resize') : '';
    };
    databody.addEventListener('pointermove', follow, { signal: ended });
    const hold = (event: TouchEvent) => {
      if (this.#end) event.preventDefault();
    };
    databody.addEventListener('touchmove', hold, { passive: false, signal: ended });
    ended.addEventListener('abort', () => this.#end?.());
  }

  isOnEdge(event: MouseEvent): boolean {
    return this.#find(event) !== undefined;
  }

  start(event: PointerEvent): boolean {
    const edge = event.button === 0 ? this.#find(event) : undefined;
    if (!edge || this.#end) return false;
    const running = new AbortController();
    const { signal } = running;
    const isWidth = edge.dimension === 'width';
    const sign = isWidth && getReadingDirection() === 'rtl' ? -1 : 1;
    const size = this.#sizeOf(edge);
    const least = 2 * (event.pointerType === 'touch' ? reach.touch : reach.mouse);
    let current = size;
    this.#mark(edge, true);
    const move = ({ pageX, pageY }: PointerEvent) => {
      const change = isWidth ? (pageX - event.pageX) * sign : pageY - event.pageY;
      current = Math.max(least, size + change);
      this.#apply(edge, current);
    };
    const finish = (last?: PointerEvent) => {
      running.abort();
      this.#end = undefined;
      this.#mark(edge, false);
      if (!last) this.#apply(edge, size);
      else if (current !== size) this.#tell(edge, size, current, last);
    };
    this.#end = finish;
    const isSame = ({ pointerId }: PointerEvent) => pointerId === event.pointerId;
    window.addEventListener('pointermove', (next) => isSame(next) && move(next), { signal });
    window.addEventListener('pointerup', (last) => isSame(last) && finish(last), { signal });
    window.addEventListener('pointercancel', (last) => isSame(last) && finish(), { signal });
    window.addEventListener('blur', () => finish(), { signal });
    event.preventDefault();
    return true;
  }

  fit(event: MouseEvent): boolean {
    const edge = this.#find(event);
    if (edge?.index === undefined) return false;
    const before = this.#sizeOf(edge);
    const size = this.#measure(edge.dimension, edge.index);
    this.#apply(edge, size);
    return size !== before;
  }

  setSize(axis: GridAxis, index: number, size: number, event?: Event): void {
    const header = this.host.headers.at(axis, index);
    if (!header || !Number.isFinite(size) || size <= 0) return;
    const edge: Edge = { header, dimension: dimensionOf(axis), index };
    const before = this.#sizeOf(edge);
    this.#apply(edge, Math.max(2 * reach.mouse, size));
    this.#tell(edge, before, size, event);
  }

  #find(event: MouseEvent): Edge | undefined {
    const { headers } = this.host;
    const header = headers.around(event.target);
    if (!header) return undefined;
    const { axis, index, extent } = header;
    const near = event instanceof PointerEvent && event.pointerType === 'touch' ? reach.touch : reach.mouse;
    const { left, right, top, bottom } = header.element.getBoundingClientRect();
    const isRtl = getReadingDirection() === 'rtl';
    const [fromStart, fromEnd] = isRtl
      ? [right - event.clientX, event.clientX - left]
      : [event.clientX - left, right - event.clientX];
    const [fromTop, fromBottom] = [event.clientY - top, bottom - event.clientY];
    const isRow = indexAxisOf(axis) === 'row';
    const along = isRow ? [fromTop, fromBottom] : [fromStart, fromEnd];
    const across = isRow ? fromEnd : fromBottom;
    const last = index + extent - 1;
    const size = dimensionOf(isRow ? 'row' : 'column');
    const other = isRow ? 'width' : 'height';
    if ((along[1] ?? 0) <= near && this.#mayResize(header, size)) return { header, dimension: size, index: last };
    const before = (along[0] ?? 0) <= near && index > 0 ? headers.at(axis, index - 1) : undefined;
    if (before && this.#mayResize(before, size)) return { header: before, dimension: size, index: index - 1 };
    return across <= near && this.#mayResize(header, other) ? { header, dimension: other } : undefined;
  }

  #mayResize(header: GridHeader, dimension: 'width' | 'height'): boolean {
    const rule = this.host.read('header')?.[header.axis]?.resizable?.[dimension];
    return applyRule(rule, () => this.host.parts.blocks.contextOfHeader(header)) === 'enable';
  }

  #sizeOf({ header, dimension, index }: Edge): number {
    if (index !== undefined) return this.host.windows[indexAxisOf(header.axis)].sizeOf(index);
    return header.element.getBoundingClientRect()[dimension];
  }

  #apply({ header, dimension, index }: Edge, size: number): void {
    const { windows, sizes, parts, headers } = this.host;
    const axis = indexAxisOf(header.axis);
    if (index === undefined) {
      // Of several levels, the last one that the header spans.
      const level = header.level + header.depth - 1;
      const others = parts.blocks.levelSizes(header.axis).slice(header.level, level);
      const rest = others.reduce((sum, each) => sum + each, 0);
      sizes.set(dimension, `${header.axis} ${level}`, Math.max(2 * reach.mouse, size - rest));
    } else {
      const key = headers.at(header.axis, index)?.key;
      sizes.set(dimension, key, size);
      windows[axis].resize(index, size);
    }
    parts.blocks.place();
    parts.viewport.resize();
  }

  /** Whole columns or rows that are selected together get the same size. */
  #tell(edge: Edge, before: number, after: number, event?: Event): void {
    const { host } = this;
    const { header, dimension, index } = edge;
    const axis = indexAxisOf(header.axis);
    const others = index === undefined ? [] : this.#selectedWith(header.axis, index);
    const { width, height } = header.element.getBoundingClientRect();
    const detail = {
      header: header.key,
      oldDimensions: { width, height, [dimension]: before },
      newDimensions: { width, height, [dimension]: after },
      size: `${after}px`,
    };
    for (const other of others) if (other !== index) this.#apply({ header, dimension, index: other }, after);
    for (const other of others.length > 0 ? others : [index]) {
      const key = other === undefined ? header.key : (host.headers.at(axis, other)?.key ?? header.key);
      host.tell('resize', event, { ...detail, header: key });
    }
    void host.parts.viewport.fill();
  }

  #selectedWith(headerAxis: HeaderAxis, index: number): readonly number[] {
    const { parts, windows } = this.host;
    const axis = indexAxisOf(headerAxis);
    const across = axis === 'row' ? 'column' : 'row';
    const range = parts.selection.ranges.find(
      ({ start, end }) =>
        start[across] === 0 && end[across] === Number.POSITIVE_INFINITY && index >= start[axis] && index <= end[axis],
    );
    if (!range) return [];
    const { first, end } = windows[axis];
    const [from, to] = [Math.max(first, range.start[axis]), Math.min(end - 1, range.end[axis])];
    return Array.from({ length: to - from + 1 }, (_each, at) => from + at);
  }

  /** What the longest content of a column or row needs. */
  #measure(dimension: 'width' | 'height', index: number): number {
    const { cells, headers } = this.host;
    const axis = dimension === 'width' ? 'column' : 'row';
    const side = dimension === 'width' ? 'inlineSize' : 'blockSize';
    const elements = [...cells.all()].filter((cell) => cell[axis] === index).map(({ element }) => element);
    const header = headers.at(axis, index);
    if (header?.extent === 1) elements.push(header.element);
    const before = elements.map(({ style }) => style[side]);
    for (const { style } of elements) {
      style.contain = 'none';
      style[side] = 'max-content';
    }
    const sizes = elements.map((element) => element.getBoundingClientRect()[dimension]);
    for (const [at, { style }] of elements.entries()) {
      style.contain = '';
      style[side] = before[at] ?? '';
    }
    return Math.max(2 * reach.mouse, ...sizes.map(Math.ceil));
  }

  #mark({ header, index }: Edge, isResized: boolean): void {
    const { headers } = this.host;
    const element = index === undefined ? header.element : headers.at(header.axis, index)?.element;
    element?.classList.toggle(resizedClass, isResized);
  }
}
