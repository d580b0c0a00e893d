import { Rectangle } from '../../../plx/geom/rectangle.ts';

/** A box as a series sees it, whatever the direction of the time: along the time, and away from the axis. */
export interface BandBox {
  readonly along: number;
  readonly length: number;
  readonly near: number;
  readonly depth: number;
}

/** How a series lies on the page. */
export interface Band {
  readonly isVertical: boolean;
  /** Time runs from right to left. */
  readonly isMirrored: boolean;
  /** The axis is at the far edge, so that bubbles are stacked upwards, or to the left. */
  readonly isBefore: boolean;
  readonly contentLength: number;
  /** Across the time. */
  readonly size: number;
}

/** Where the box lies, in the space of the series. */
export function toRectangle(band: Band, { along, length, near, depth }: BandBox): Rectangle {
  const time = band.isMirrored ? band.contentLength - along - length : along;
  const across = band.isBefore ? band.size - near - depth : near;
  return band.isVertical ? new Rectangle(across, time, depth, length) : new Rectangle(time, across, length, depth);
}
