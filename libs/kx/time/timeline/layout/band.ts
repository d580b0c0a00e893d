import { Rectangle } from '../../../plx/geom/rectangle.ts';

/**
 * A box relative to the axis, whatever its orientation: `along` and `length` are measured along the time axis, `near`
 * and `depth` away from it.
 */
export interface BandBox {
  readonly along: number;
  readonly length: number;
  readonly near: number;
  readonly depth: number;
}

/** Orientation and size of a series. */
export interface Band {
  readonly isVertical: boolean;
  /** True if time runs from right to left. */
  readonly isMirrored: boolean;
  /** True if the axis is at the far edge, so that bubbles are stacked upwards, or to the left. */
  readonly isBefore: boolean;
  readonly contentLength: number;
  /** Size across the time axis. */
  readonly size: number;
}

/** Converts a box to the coordinates of the series. */
export function toRectangle(band: Band, { along, length, near, depth }: BandBox): Rectangle {
  const time = band.isMirrored ? band.contentLength - along - length : along;
  const across = band.isBefore ? band.size - near - depth : near;
  return band.isVertical ? new Rectangle(across, time, depth, length) : new Rectangle(time, across, length, depth);
}
