import type { PanZoomState } from '../diagramOptions.ts';
import type { LayoutBox, LayoutPoint } from './layoutItem.ts';

export interface PanLimits {
  readonly minX: number;
  readonly maxX: number;
  readonly minY: number;
  readonly maxY: number;
}

interface PanRoom {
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

/** One coordinate is enough. The other one is 0 then. */
export const hasCenter = (state: PanZoomState | undefined): boolean =>
  typeof state?.centerX === 'number' || typeof state?.centerY === 'number';

type Span = readonly [min: number, max: number];

function spanOf(start: number, length: number, room: number, { zoom, isFixed, minZoom }: PanRoom): Span {
  if (!isFixed) return [room / 2 - (start + length) * zoom, room / 2 - start * zoom];
  const centred = (room - length * minZoom) / 2 - start * minZoom;
  const growth = zoom / minZoom;
  return [room - room * growth + centred * growth, centred * growth];
}

function widen([min, max]: Span, centre: number | null | undefined, offset: number, room: number, zoom: number): Span {
  const wanted = -(centre ? (centre + offset) * zoom - room / 2 : -offset * zoom) * zoom;
  if (wanted < min) return [wanted, max + min - wanted];
  return wanted > max ? [min - (wanted - max), wanted] : [min, max];
}

export function getPanLimits(room: PanRoom): PanLimits {
  const { bounds, width, height, state, offset, zoom } = room;
  const x = spanOf(bounds.x, bounds.w, width, room);
  const y = spanOf(bounds.y, bounds.h, height, room);
  const hasCentre = hasCenter(state);
  const [minX, maxX] = hasCentre ? widen(x, state?.centerX, offset.x, width, zoom) : x;
  const [minY, maxY] = hasCentre ? widen(y, state?.centerY, offset.y, height, zoom) : y;
  return { minX, maxX, minY, maxY };
}
