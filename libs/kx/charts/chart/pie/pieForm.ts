import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { PlotPoint } from '../contract.ts';

/** Where a pie stands and how large it is, in pixels. One that is seen from the side is flat and has a rim below it. */
export interface PieForm {
  readonly cx: number;
  readonly cy: number;
  readonly radiusX: number;
  readonly radiusY: number;
  /** Of the hole, along the x axis. */
  readonly innerRadius: number;
  readonly depth: number;
}

/** In degrees against the clock, from three o'clock. */
export interface SliceSpan {
  readonly start: number;
  readonly extent: number;
}

interface PieKind {
  readonly isSolid: boolean;
  readonly hasLabelsOutside: boolean;
  /** As a part of the radius. */
  readonly innerRadius: number;
}

const _THREED_DEPTH = 0.1;
const _RADIUS = 0.45;
const _RADIUS_LABELS = 0.38;
const _MIN_ARC_LENGTH = 1.5;
/** How much flatter a solid pie looks from the side. */
export const THREED_TILT = 0.6;
/** Twelve o'clock, where the first slice begins. */
const ANCHOR = 90;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

export function getPieForm({ x, y, w, h }: Rectangle, { isSolid, hasLabelsOutside, innerRadius }: PieKind): PieForm {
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

/** The slices follow each other with the clock, and fill the circle. */
export function getSpans(values: readonly number[]): readonly SliceSpan[] {
  const total = values.reduce((sum, value) => sum + value, 0);
  let taken = 0;
  return values.map((value) => {
    taken += value;
    return { start: ANCHOR - (360 * taken) / (total || 1), extent: (360 * value) / (total || 1) };
  });
}

/** Which slices are too thin to be told from the one drawn before them. */
export function findThinSlices(spans: readonly SliceSpan[], radius: number): ReadonlySet<number> {
  const toLength = (degrees: number) => (degrees / 360) * 2 * Math.PI * radius;
  const thin = new Set<number>();
  let last = Number.POSITIVE_INFINITY;
  spans.forEach(({ start, extent }, index) => {
    const end = toLength(start + extent);
    if (toLength(extent) < _MIN_ARC_LENGTH && Math.abs(last - end) < _MIN_ARC_LENGTH) thin.add(index);
    else last = end;
  });
  return thin;
}

/** Slices that are drawn cover the thin ones that follow them. Else the circle would have more holes than slices. */
export function coverThinSlices(spans: readonly SliceSpan[], isThin: (index: number) => boolean): readonly SliceSpan[] {
  const covering = [...spans];
  let drawn = -1;
  spans.forEach(({ start, extent }, index) => {
    const before = covering[drawn];
    if (before && isThin(index)) covering[drawn] = { start, extent: before.extent + extent };
    else drawn = index;
  });
  return covering;
}

/** From the back of a solid pie to its front: first down its right side, then down its left side. */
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

/** On the ellipse that is so large in parts of the rim. */
export function reflectAngleOverYAxis(form: PieForm, angle: number, share = 1): PlotPoint {
  const radians = toRadians(angle);
  return {
    x: form.cx + form.radiusX * share * Math.cos(radians),
    y: form.cy - form.radiusY * share * Math.sin(radians),
  };
}

/** How much lower the visible edge of the rim lies than that of the surface. */
export const _adjustForDepth = (angle: number, depth: number) => Math.max(0, -Math.sin(toRadians(angle))) * depth;

/** Of a slice that stands in its place. Neither the centre nor the hole belongs to any. */
export function isInSlice(form: PieForm, { start, extent }: SliceSpan, x: number, y: number): boolean {
  const [u, v] = [(x - form.cx) / form.radiusX, (y - form.cy) / form.radiusY];
  const distance = Math.hypot(u, v);
  if (!(distance > form.innerRadius / form.radiusX && distance <= 1)) return false;
  const angle = (-Math.atan2(v, u) * 180) / Math.PI;
  return (((angle - start) % 360) + 360) % 360 <= extent;
}

/** Where a slice stands that is moved outwards by a distance. */
export function getExplodeOffset(span: SliceSpan, distance: number, isSolid: boolean): PlotPoint {
  const angle = toRadians(getMiddleAngle(span));
  return { x: Math.cos(angle) * distance, y: -Math.sin(angle) * (isSolid ? THREED_TILT : 1) * distance };
}
