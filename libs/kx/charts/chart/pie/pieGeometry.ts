import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { PlotPoint } from '../contract.ts';

/**
 * Position and size of a pie, in pixels. A solid pie is seen from the side, so that it's flatter, with a rim below it.
 */
export interface PieGeometry {
  readonly cx: number;
  readonly cy: number;
  readonly radiusX: number;
  readonly radiusY: number;
  /** Radius of the hole, along the x axis. */
  readonly innerRadius: number;
  readonly depth: number;
}

/** Position of a slice, in degrees counterclockwise from three o'clock. */
export interface SliceSpan {
  readonly start: number;
  readonly extent: number;
}

interface PieKind {
  readonly isSolid: boolean;
  readonly hasLabelsOutside: boolean;
  /** Radius of the hole, relative to that of the pie. */
  readonly innerRadius: number;
}

const _THREED_DEPTH = 0.1;
const _RADIUS = 0.45;
const _RADIUS_LABELS = 0.38;
const _MIN_ARC_LENGTH = 1.5;
/** Height of a solid pie relative to its width, because it's seen from the side. */
export const THREED_TILT = 0.6;
/** Twelve o'clock, where the first slice begins. */
const ANCHOR = 90;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

export function getPieGeometry(
  { x, y, w, h }: Rectangle,
  { isSolid, hasLabelsOutside, innerRadius }: PieKind,
): PieGeometry {
  const radius = Math.floor(Math.min(w, h) * (hasLabelsOutside ? _RADIUS_LABELS : _RADIUS));
  const depth = isSolid ? h * _THREED_DEPTH : 0;
  return {
    cx: x + Math.floor(w / 2),
    cy: y + Math.floor(h / 2) - Math.floor(depth / 2),
    radiusX: radius,
    radiusY: isSolid ? radius * THREED_TILT : radius,
    innerRadius: radius * Math.min(1, Math.max(0, innerRadius)),
    depth,
  };
}

/** Returns the positions of the slices, which are arranged clockwise and fill the circle. */
export function getSpans(values: readonly number[]): readonly SliceSpan[] {
  const total = values.reduce((sum, value) => sum + value, 0);
  let runningTotal = 0;
  return values.map((value) => {
    runningTotal += value;
    return { start: ANCHOR - (360 * runningTotal) / (total || 1), extent: (360 * value) / (total || 1) };
  });
}

/** Returns the indices of slices that are too thin to distinguish from the previous drawn one. */
export function findThinSlices(spans: readonly SliceSpan[], radius: number): ReadonlySet<number> {
  const toArcLength = (degrees: number) => (degrees / 360) * 2 * Math.PI * radius;
  const thin = new Set<number>();
  let lastDrawnEnd = Number.POSITIVE_INFINITY;
  spans.forEach(({ start, extent }, index) => {
    const end = toArcLength(start + extent);
    if (toArcLength(extent) < _MIN_ARC_LENGTH && Math.abs(lastDrawnEnd - end) < _MIN_ARC_LENGTH) thin.add(index);
    else lastDrawnEnd = end;
  });
  return thin;
}

/**
 * Extends the drawn slices over the thin ones that follow them. Otherwise the circle would have more holes than slices.
 */
export function coverThinSlices(spans: readonly SliceSpan[], isThin: (index: number) => boolean): readonly SliceSpan[] {
  const covering = [...spans];
  let lastDrawnIndex = -1;
  spans.forEach(({ start, extent }, index) => {
    const lastDrawnSpan = covering[lastDrawnIndex];
    if (lastDrawnSpan && isThin(index)) covering[lastDrawnIndex] = { start, extent: lastDrawnSpan.extent + extent };
    else lastDrawnIndex = index;
  });
  return covering;
}

/**
 * Returns the slices from the back of a solid pie to its front: first those on the right side, then those on the left.
 */
export function _orderSlicesForRendering(spans: readonly SliceSpan[]): readonly number[] {
  let sum = 0;
  const isOnRight = spans.map(({ extent }) => {
    sum += extent;
    return sum <= 180;
  });
  const indices = [...spans.keys()];
  return [...indices.filter((index) => isOnRight[index]), ...indices.filter((index) => !isOnRight[index]).reverse()];
}

export const getMiddleAngle = ({ start, extent }: SliceSpan) => start + extent / 2;

/** Returns the point at an angle. `share` is its distance from the center, relative to the radius. */
export function reflectAngleOverYAxis(geometry: PieGeometry, angle: number, share = 1): PlotPoint {
  const radians = toRadians(angle);
  return {
    x: geometry.cx + geometry.radiusX * share * Math.cos(radians),
    y: geometry.cy - geometry.radiusY * share * Math.sin(radians),
  };
}

/** Returns how much lower the visible edge of the rim is than the edge of the surface. */
export const _adjustForDepth = (angle: number, depth: number) => Math.max(0, -Math.sin(toRadians(angle))) * depth;

/** Whether a point is inside a slice that isn't moved out. The center and the hole belong to no slice. */
export function isInSlice(geometry: PieGeometry, { start, extent }: SliceSpan, x: number, y: number): boolean {
  const [u, v] = [(x - geometry.cx) / geometry.radiusX, (y - geometry.cy) / geometry.radiusY];
  const distance = Math.hypot(u, v);
  if (!(distance > geometry.innerRadius / geometry.radiusX && distance <= 1)) return false;
  const angle = (-Math.atan2(v, u) * 180) / Math.PI;
  return (((angle - start) % 360) + 360) % 360 <= extent;
}

/** Returns the offset of a slice that is moved outwards by a distance. */
export function getExplodeOffset(span: SliceSpan, distance: number, isSolid: boolean): PlotPoint {
  const angle = toRadians(getMiddleAngle(span));
  return { x: Math.cos(angle) * distance, y: -Math.sin(angle) * (isSolid ? THREED_TILT : 1) * distance };
}
