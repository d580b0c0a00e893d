import { getReadingDirection } from '../../../kernel/dom/readingDirection.ts';
import type { GridAxis } from '../../../providers/gridContract.ts';
import type { HeaderAxis } from '../../contexts.ts';
import { applyRule } from '../drawing/drawing.ts';
import { isLabelLineShared } from '../drawing/gridLabels.ts';
import { findItem } from '../findItem.ts';
import type { GridHost } from '../host.ts';
import type { ActiveItem } from '../parts.ts';
import { endOf, type GridHeader, indexAxisOf } from '../types.ts';

export type Dimension = 'width' | 'height';

/** Something that can be resized: a row, a column, or one level of the headers on a side. */
export interface Sizable {
  readonly axis: HeaderAxis;
  readonly dimension: Dimension;
  /**
   * Header of the row, column or level that is resized. Its index stays correct when rows or columns are inserted
   * before it.
   */
  readonly header: GridHeader;
  /** Undefined for a row or column. */
  readonly level?: number;
  /** True if the user resizes the last row or column of a group by the group's header. */
  readonly isLastOfGroup?: boolean;
}

/** Returns the index of the row or column that is resized. */
export const lineOf = ({ header }: Sizable): number => header.index + header.extent - 1;

/** Maximum distance of the pointer from an edge, in pixels. Touch is less precise. */
export const edgeTolerance = { mouse: 5, touch: 16 };

export const dimensionOf = (axis: GridAxis): Dimension => (axis === 'row' ? 'height' : 'width');

/**
 * Whether a header grows towards the start. End headers grow towards the cells, everything else grows towards the end.
 */
export const growsTowardsStart = (axis: HeaderAxis, dimension: Dimension): boolean =>
  (axis === 'rowEnd' && dimension === 'width') || (axis === 'columnEnd' && dimension === 'height');

/** Finds the part of the grid that the user wants to resize, by an edge or by a cell, header or label. */
export class SizableFinder {
  constructor(private readonly host: GridHost) {}

  /** Returns the part of the grid that the edge under the pointer resizes. */
  at(event: MouseEvent): Sizable | undefined {
    const found = findItem(this.host, event.target);
    if (!found || found.item.type === 'cell') return undefined;
    const { item, element } = found;
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    const { left, right, top, bottom, width, height } = element.getBoundingClientRect();
    const isRtl = getReadingDirection() === 'rtl';
    const [fromLeft, fromRight] = [event.clientX - left, right - event.clientX];
    const distances = {
      width: isRtl ? [fromRight, fromLeft] : [fromLeft, fromRight],
      height: [event.clientY - top, bottom - event.clientY],
    } as const;
    const sizes = { width, height };
    const mainDimension = dimensionOf(indexAxisOf(item.axis));
    for (const dimension of [mainDimension, mainDimension === 'width' ? 'height' : 'width'] as const) {
      // Small headers must still have a middle that can be pressed.
      const tolerance = Math.min(isTouch ? edgeTolerance.touch : edgeTolerance.mouse, sizes[dimension] / 4);
      const [start, end] = distances[dimension];
      const [ownDistance, neighborDistance] = growsTowardsStart(item.axis, dimension) ? [start, end] : [end, start];
      const target =
        ownDistance <= tolerance ? item : neighborDistance <= tolerance ? this.#before(item, dimension) : undefined;
      // There is no edge between two labels that share a line.
      const isHeightOfColumnLabel = item.type === 'label' && item.axis === 'column' && dimension === 'height';
      if (isHeightOfColumnLabel && this.#isInnermost(item) && isLabelLineShared(this.host)) continue;
      const sizable = target && this.of(target, dimension);
      if (sizable) return sizable;
    }
    return undefined;
  }

  /** Returns the part that is resized with a cell, header or label. Undefined if the user may not resize it. */
  of(item: ActiveItem, dimension: Dimension): Sizable | undefined {
    const { headers, cells } = this.host;
    if (item.type === 'cell') {
      const axis = dimension === 'width' ? 'column' : 'row';
      const {
        row = item.row,
        column = item.column,
        rowExtent = 1,
        columnExtent = 1,
      } = cells.at(item.row, item.column) ?? {};
      return this.#line(axis, axis === 'row' ? row + rowExtent - 1 : column + columnExtent - 1);
    }
    const axis = indexAxisOf(item.axis);
    const isAlong = dimensionOf(axis) === dimension;
    if (item.type === 'label') {
      // The height of row labels and the width of column labels depend on the innermost headers of the other axis.
      const other = axis === 'row' ? 'column' : 'row';
      return isAlong ? this.#level(other, headers.levelCount(other) - 1) : this.#level(item.axis, item.level);
    }
    const header = headers.at(item.axis, item.index, item.level);
    if (!header) return undefined;
    const last = header.level + header.depth - 1;
    if (!isAlong) return this.#level(item.axis, last, header);
    const line = this.#line(item.axis, header.index + header.extent - 1);
    return line && { ...line, isLastOfGroup: last < headers.levelCount(item.axis) - 1 };
  }

  #line(axis: HeaderAxis, index: number): Sizable | undefined {
    const { headers } = this.host;
    const indexAxis = indexAxisOf(axis);
    const header = headers.at(axis, index) ?? headers.at(endOf[indexAxis], index);
    return header && this.#check({ axis: header.axis, dimension: dimensionOf(indexAxis), header });
  }

  #level(axis: HeaderAxis, level: number, known?: GridHeader): Sizable | undefined {
    const { headers, windows } = this.host;
    const header = known ?? headers.at(axis, windows[indexAxisOf(axis)].first, level);
    const dimension = indexAxisOf(axis) === 'row' ? 'width' : 'height';
    return header && this.#check({ axis, dimension, header, level });
  }

  #check(sizable: Sizable): Sizable | undefined {
    const { axis, dimension, header } = sizable;
    const rule = this.host.read('header')?.[axis]?.resizable?.[dimension];
    const isAllowed = applyRule(rule, () => this.host.parts.blocks.contextOfHeader(header)) === 'enable';
    return isAllowed ? sizable : undefined;
  }

  #isInnermost({ axis, level }: { readonly axis: HeaderAxis; readonly level: number }): boolean {
    return level === this.host.headers.levelCount(axis) - 1;
  }

  /** Returns the neighbor before the start edge of a header or label. */
  #before(item: Exclude<ActiveItem, { type: 'cell' }>, dimension: Dimension): ActiveItem | undefined {
    const isAlong = dimensionOf(indexAxisOf(item.axis)) === dimension;
    if (item.type === 'header' && isAlong) return item.index > 0 ? { ...item, index: item.index - 1 } : undefined;
    return !isAlong && item.level > 0 ? { ...item, level: item.level - 1 } : undefined;
  }
}
