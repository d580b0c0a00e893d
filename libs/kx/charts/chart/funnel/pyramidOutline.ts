import { Rectangle } from '../../../plx/geom/rectangle.ts';

export interface PyramidGeometry {
  readonly pyramidWidth: number;
  readonly pyramidHeight: number;
  readonly gap: number;
  /** Number of all series, including hidden ones. */
  readonly seriesCount: number;
  /** Number of slices below this one. */
  readonly numDrawnSeries: number;
  readonly isRightToLeft: boolean;
}

export interface PyramidSliceParams {
  /** Start of the slice, as a share of the area from the base. */
  readonly startPercent: number;
  readonly valuePercent: number;
  /** From 0 (flat) to 1 (solid). */
  readonly ratio3d: number;
}

export interface PyramidOutline {
  readonly front: string;
  /** Visible top and side of a solid body. The side is on the right, or on the left in right-to-left languages. */
  readonly top: string;
  readonly side: string;
  /** Space for the label. */
  readonly bounds: Rectangle;
}

const _SLICE_LABEL_HORIZONTAL_PADDING = 4;
const _3D_WIDTH_FACTOR = 0.2;
const WIDTH_FACTOR = 0.98;

type Corner = readonly [x: number, y: number];

const polygon = (...corners: readonly Corner[]) => `M${corners.map((corner) => corner.join(' ')).join('L')}Z`;

/**
 * The area of each slice represents its value. The area above a line grows with the square of its distance from the
 * top.
 */
export function getPyramidOutline(geometry: PyramidGeometry, params: PyramidSliceParams): PyramidOutline {
  const { pyramidWidth: width, pyramidHeight: height, gap, seriesCount, numDrawnSeries, isRightToLeft } = geometry;
  const { startPercent, valuePercent, ratio3d } = params;
  const direction = isRightToLeft ? -1 : 1;
  const depth = ratio3d * _3D_WIDTH_FACTOR;
  const offset = (seriesCount - numDrawnSeries - 1) * gap;
  const usableHeight = height - (seriesCount - 1) * gap;
  const shareAbove = 1 - startPercent - valuePercent;
  const yBottom = usableHeight * Math.sqrt(Math.max(0, 1 - startPercent));
  // Shares that add up to 1 can miss it slightly because of rounding errors.
  const yTop = shareAbove <= 1e-9 ? 0 : usableHeight * Math.sqrt(shareAbove);

  const widthAt = (y: number) => (WIDTH_FACTOR * (1 - depth) * width * Math.max(0, y)) / height;
  const topWidth = widthAt(yTop);
  const bottomWidth = widthAt(numDrawnSeries === 0 ? yBottom : yBottom - gap);
  const middle = width / 2 - (direction * depth * WIDTH_FACTOR * width) / 2;
  const cornerAt = (side: number, lineWidth: number, y: number): Corner => [
    middle + (side * lineWidth) / 2,
    offset + y,
  ];
  const near = { top: cornerAt(direction, topWidth, yTop), bottom: cornerAt(direction, bottomWidth, yBottom) };
  const far = { top: cornerAt(-direction, topWidth, yTop), bottom: cornerAt(-direction, bottomWidth, yBottom) };

  const angle = Math.min(0.9 * Math.atan((2 * yBottom) / (bottomWidth || 1)), Math.PI / 4);
  const bottomDepth = (depth * bottomWidth * Math.SQRT2) / 2;
  const topDepth = (depth * topWidth * Math.SQRT2) / 2;
  const farDepth = topDepth / Math.tan(angle);
  const rise = Math.max(topDepth, 0.5);
  const getRearCorner = ([x, y]: Corner, dx: number, dy: number): Corner => [x + direction * dx, y - dy];
  const nearRearCorner = getRearCorner(near.top, Math.max(topDepth, 1), rise);

  const ratio = bottomWidth > 0 ? topWidth / bottomWidth : 0;
  const labelHeight = 0.5 * (yBottom - yTop) * (1 + ratio);
  const labelWidth = Math.max(0, 0.5 * bottomWidth * (1 + ratio) - _SLICE_LABEL_HORIZONTAL_PADDING);
  return {
    front: polygon(near.top, near.bottom, far.bottom, far.top),
    top: polygon(near.top, nearRearCorner, getRearCorner(far.top, Math.max(farDepth, 1), rise), far.top),
    side: polygon(near.top, nearRearCorner, getRearCorner(near.bottom, bottomDepth, bottomDepth), near.bottom),
    bounds: new Rectangle(middle - labelWidth / 2, offset + yBottom - labelHeight, labelWidth, labelHeight),
  };
}
