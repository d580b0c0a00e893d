/*
 * Works out how small and how large a dragged row, column or header level may become, and clamps
 * sizes to that range. The minimum comes from the pointer's tolerance and from the header's own
 * padding, borders and sort icon. Only header levels get a finite maximum, which depends on the
 * room in the grid's view.
 */
import { gridClass } from '../../classes.ts';
import { isLabelLineShared } from '../drawing/gridLabels.ts';
import type { GridHost } from '../host.ts';
import { type Dimension, edgeTolerance, type Sizable } from './edges.ts';

export interface SizeLimits {
  readonly minimum: number;
  readonly maximum: number;
}

const sides = { width: ['Left', 'Right'], height: ['Top', 'Bottom'] } as const;

/** Returns the space that a header needs for padding, borders and its sort icon. */
function getOuterSpace(element: HTMLElement, dimension: Dimension): number {
  const style = getComputedStyle(element);
  const [before, after] = sides[dimension];
  const lengths = [
    style[`padding${before}`],
    style[`padding${after}`],
    style[`border${before}Width`],
    style[`border${after}Width`],
  ];
  const icon = element.querySelector(`.${gridClass.sortIcon}`)?.getBoundingClientRect()[dimension] ?? 0;
  // Starts from the icon's size: padding of 8 and 8, borders of 0 and 1 and an icon of 16 give 33.
  return Math.round(lengths.reduce((sum, length) => sum + Number.parseFloat(length), icon));
}

const hasCoarsePointer = () => matchMedia('(pointer: coarse)').matches;

/** Returns the minimum and maximum size, between which the edge remains reachable. */
export function limitsOf(host: GridHost, sizable: Sizable, isTouch = hasCoarsePointer()): SizeLimits {
  const { frame, parts } = host;
  const { axis, dimension, header, level } = sizable;
  // The tolerance alone gives 10 pixels for a mouse and 32 for touch.
  const usualMinimum = Math.max(
    2 * (isTouch ? edgeTolerance.touch : edgeTolerance.mouse),
    getOuterSpace(header.element, dimension),
  );
  if (level === undefined) return { minimum: usualMinimum, maximum: Number.POSITIVE_INFINITY };
  const isInnermostColumnHeader = axis === 'column' && level === parts.blocks.levelSizes(axis).length - 1;
  // The innermost column headers need twice the height when labels share their line, such as 66
  // instead of 33.
  const minimum = isInnermostColumnHeader && isLabelLineShared(host) ? 2 * usualMinimum : usualMinimum;
  // The headers of all levels together must leave the edge of the last one visible.
  const { databody, headers } = frame;
  const isWidth = dimension === 'width';
  const [start, end] = isWidth ? [headers.row, headers.rowEnd] : [headers.column, headers.columnEnd];
  const sizeOf = ({ element }: typeof start) => (isWidth ? element.offsetWidth : element.offsetHeight);
  // Headers on both sides take up room, but the level being resized must not count against itself.
  const others = sizeOf(start) + sizeOf(end) - (parts.blocks.levelSizes(axis)[level] ?? 0);
  const view = isWidth ? databody.clientWidth : databody.clientHeight;
  // A view of 600 with 150 taken by others allows 449. In a tiny view the maximum rises to the
  // minimum, so the range never inverts.
  return { minimum, maximum: Math.max(minimum, view - 1 - others) };
}

export const within = (size: number, { minimum, maximum }: SizeLimits): number =>
  Math.max(minimum, Math.min(size, maximum));
