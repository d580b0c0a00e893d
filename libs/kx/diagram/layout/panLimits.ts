import type { PanZoomState } from '../diagramOptions.ts';
import type { LayoutBox, LayoutPoint } from './layoutItem.ts';

export interface PanLimits {
  readonly minX: number;
  readonly maxX: number;
  readonly minY: number;
  readonly maxY: number;
}

interface PanLimitSettings {
  readonly bounds: LayoutBox;
  readonly zoom: number;
  readonly width: number;
  readonly height: number;
  /**
   * True if the content stays within the area that is visible at the smallest zoom. Otherwise, every point of the
   * content can be moved to the center.
   */
  readonly isFixed: boolean;
  readonly minZoom: number;
  /** View that the layout requests. Its center, if any, stays within reach. */
  readonly state?: PanZoomState | undefined;
  readonly offset: LayoutPoint;
}

/** Whether the view has a center. If only one coordinate is set, the other is 0. */
export const hasCenter = (state: PanZoomState | undefined): boolean =>
  typeof state?.centerX === 'number' || typeof state?.centerY === 'number';

type Span = readonly [min: number, max: number];

function spanOf(
  start: number,
  length: number,
  visibleLength: number,
  { zoom, isFixed, minZoom }: PanLimitSettings,
): Span {
  if (!isFixed) return [visibleLength / 2 - (start + length) * zoom, visibleLength / 2 - start * zoom];
  const centeredStart = (visibleLength - length * minZoom) / 2 - start * minZoom;
  const growth = zoom / minZoom;
  return [visibleLength - visibleLength * growth + centeredStart * growth, centeredStart * growth];
}

function widen(
  [min, max]: Span,
  center: number | null | undefined,
  offset: number,
  visibleLength: number,
  zoom: number,
): Span {
  const requested = -(center ? (center + offset) * zoom - visibleLength / 2 : -offset * zoom) * zoom;
  if (requested < min) return [requested, max + min - requested];
  return requested > max ? [min - (requested - max), requested] : [min, max];
}

export function getPanLimits(settings: PanLimitSettings): PanLimits {
  const { bounds, width, height, state, offset, zoom } = settings;
  const x = spanOf(bounds.x, bounds.w, width, settings);
  const y = spanOf(bounds.y, bounds.h, height, settings);
  const hasRequestedCenter = hasCenter(state);
  const [minX, maxX] = hasRequestedCenter ? widen(x, state?.centerX, offset.x, width, zoom) : x;
  const [minY, maxY] = hasRequestedCenter ? widen(y, state?.centerY, offset.y, height, zoom) : y;
  return { minX, maxX, minY, maxY };
}
