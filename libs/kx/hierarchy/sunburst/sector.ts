/*
 * Does the geometry of ring sectors: converts between angles and points, tests whether a point
 * lies in a sector, and writes the outline as an SVG path. Hit tests measure angles relative to
 * the sector's start, so sectors may cross the zero angle.
 */
import { Point } from '../../plx/geom/point.ts';

/** A sector of a ring around the origin. Angles are in radians, clockwise from the right. */
export interface Sector {
  readonly inner: number;
  readonly outer: number;
  readonly start: number;
  readonly extent: number;
}

const FULL_TURN = 2 * Math.PI;
/** Browsers don't draw an arc if its ends are closer together than this angle. */
const SMALLEST_OPENING = 1e-4;

export const calcPointOnArc = (radius: number, angle: number): Point =>
  new Point(Math.cos(angle) * radius, Math.sin(angle) * radius);

export const calcAngle = (x: number, y: number): number => Math.atan2(y, x);

/**
 * The remainder keeps the sign of `angle`, hence the added turn: -π/2 becomes 3π/2. The second
 * remainder brings angles that were already positive back below a full turn.
 */
const toFullTurn = (angle: number) => ((angle % FULL_TURN) + FULL_TURN) % FULL_TURN;

export const normalizedRadToDeg = (angle: number): number => (toFullTurn(angle) * 180) / Math.PI;

export const normalize = toFullTurn;

export function containsAngle({ start, extent }: Sector, angle: number): boolean {
  // Both edges belong to the sector. With a start of 3π/2 and an extent of π, the angle 0 lies π/2
  // after the start and is inside.
  return extent >= FULL_TURN || toFullTurn(angle - start) <= extent;
}

export function contains(sector: Sector, x: number, y: number): boolean {
  const radius = Math.hypot(x, y);
  return radius >= sector.inner && radius <= sector.outer && containsAngle(sector, calcAngle(x, y));
}

const toText = ({ x, y }: Point) => `${x},${y}`;

/** Returns the path of the outline. A full ring keeps its hole. */
export function createPathCmd({ inner, outer, start, extent }: Sector): string {
  const arc = (radius: number, sweep: 0 | 1, span: number, end: Point) =>
    `A${radius},${radius},0,${span > Math.PI ? 1 : 0},${sweep},${toText(end)}`;
  if (extent < FULL_TURN - SMALLEST_OPENING) {
    const end = start + extent;
    const [outerStart, outerEnd] = [calcPointOnArc(outer, start), calcPointOnArc(outer, end)];
    const [innerEnd, innerStart] = [calcPointOnArc(inner, end), calcPointOnArc(inner, start)];
    return `M${toText(outerStart)}${arc(outer, 1, extent, outerEnd)}L${toText(innerEnd)}${arc(inner, 0, extent, innerStart)}Z`;
  }
  // An arc that ends where it starts isn't drawn, so a ring consists of two half turns.
  const opposite = start + Math.PI;
  const ring = (radius: number, sweep: 0 | 1, first: number, second: number) =>
    `M${toText(calcPointOnArc(radius, first))}${arc(radius, sweep, 0, calcPointOnArc(radius, second))}${arc(radius, sweep, 0, calcPointOnArc(radius, first))}`;
  // The inner circle runs in the opposite direction, which leaves the hole unfilled under the
  // nonzero fill rule.
  return `${ring(outer, 1, start, opposite)}${inner > 0 ? ring(inner, 0, opposite, start) : ''}Z`;
}
