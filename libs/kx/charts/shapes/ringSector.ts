import { PathUtils } from '../../plx/geom/pathUtils.ts';

/** A sector of a ring, or of a disc if the inner radius is 0. */
export interface RingSector {
  readonly cx: number;
  readonly cy: number;
  readonly radius: number;
  /** Vertical radius of a ring that is seen from the side. Its inner edge is flattened by the same ratio. */
  readonly radiusY?: number | undefined;
  readonly innerRadius?: number | undefined;
  /** In degrees, counterclockwise from three o'clock. */
  readonly start: number;
  /** In degrees. 360 is the whole ring. */
  readonly extent: number;
  /** Gap between neighboring sectors. Each sector leaves half of the gap on each of its sides. */
  readonly gap?: number | undefined;
  /** Distance by which all edges move inward, for example to leave space for a border. */
  readonly inset?: number | undefined;
}

type Point = readonly [x: number, y: number];

/** Share of a thin sector that stays visible, however large the gap is. */
const SMALLEST_SHARE = 0.5;

/** Whether a sector is closed. Browsers don't draw an arc whose ends almost meet. */
export const isFullRing = (extent: number) => extent > 359.99;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Returns the path data. Empty if the sector has no area. */
export function drawRingSector(sector: RingSector): string {
  const { cx, cy, start, extent, gap = 0, inset = 0 } = sector;
  const outer = sector.radius - inset;
  const inner = sector.innerRadius ? Math.max(0, sector.innerRadius + inset) : 0;
  if (outer <= inner || extent <= 0) return '';
  const flatness = (sector.radiusY ?? sector.radius) / sector.radius;

  const toPoint = ([x, y]: Point): Point => [cx + x, cy - y * flatness];
  const onRing = (radius: number, angle: number): Point =>
    toPoint([radius * Math.cos(angle), radius * Math.sin(angle)]);
  const arc = (radius: number, angle: number, sweep: 0 | 1, to: Point) =>
    PathUtils.arcTo(radius, radius * flatness, angle, sweep, ...to);

  if (isFullRing(extent)) {
    const circle = (radius: number, sweep: 0 | 1) => {
      const [right, left] = [toPoint([radius, 0]), toPoint([-radius, 0])];
      return [PathUtils.moveTo(...right), arc(radius, 0, sweep, left), arc(radius, 0, sweep, right), 'Z'].join('');
    };
    // Draws the hole in the opposite direction, so that it stays empty with any fill rule.
    return circle(outer, 0) + (inner > 0 ? circle(inner, 1) : '');
  }

  const [from, angle] = [toRadians(start), toRadians(extent)];
  const isReflex = angle > Math.PI;
  // Moves both straight edges in parallel, so that gaps are as wide at the center as at the rim.
  const maxEdgeShift = isReflex ? outer / 2 : outer * Math.sin((angle / 2) * SMALLEST_SHARE);
  const edgeShift = Math.min(gap / 2 + inset, maxEdgeShift);
  // Returns the angle between the original and the shifted edge at this radius.
  const getTurnOfShift = (radius: number) => Math.asin(Math.min(1, edgeShift / radius));
  const outerTurn = getTurnOfShift(outer);
  const outerAngle = angle - 2 * outerTurn;
  const [outerStart, outerEnd] = [onRing(outer, from + outerTurn), onRing(outer, from + angle - outerTurn)];
  const rim = PathUtils.moveTo(...outerStart) + arc(outer, outerAngle, 0, outerEnd);

  const innerAngle = inner > edgeShift ? angle - 2 * getTurnOfShift(inner) : 0;
  if (innerAngle > 0) {
    const turn = getTurnOfShift(inner);
    const [innerEnd, innerStart] = [onRing(inner, from + angle - turn), onRing(inner, from + turn)];
    return `${rim}${PathUtils.lineTo(...innerEnd)}${arc(inner, innerAngle, 1, innerStart)}Z`;
  }
  if (isReflex && edgeShift > 0) {
    const corners = [onRing(edgeShift, from + angle - Math.PI / 2), onRing(edgeShift, from + Math.PI / 2)];
    return `${rim}${corners.map((corner) => PathUtils.lineTo(...corner)).join('')}Z`;
  }
  return `${rim}${PathUtils.lineTo(...onRing(edgeShift / Math.sin(angle / 2), from + angle / 2))}Z`;
}
