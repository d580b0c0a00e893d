import { Rectangle } from '../../plx/geom/rectangle.ts';
import { clamp } from './gaugeData.ts';

export interface RingOptions {
  /** In degrees, counterclockwise from three o'clock. */
  readonly startAngle: number;
  /** In degrees. */
  readonly angleExtent: number;
  /** Radius of the hole, as a share of the outer radius. */
  readonly innerRadius: number;
  /** True in right-to-left languages: the ring then starts on the opposite side and runs counterclockwise. */
  readonly isMirrored: boolean;
}

export interface RingLayout {
  readonly cx: number;
  readonly cy: number;
  readonly diameter: number;
  readonly holeDiameter: number;
  /** Space for texts in the hole. */
  readonly textBox: Rectangle;
}

/** 0 is right, 1 down, 2 left, 3 up. */
type Side = 0 | 1 | 2 | 3;

/** Extent of the ring to the right, down, left and up, as shares of its radius. */
type Reach = [right: number, down: number, left: number, up: number];

interface PartialRing {
  readonly reach: Reach;
  /** Side on which the ring is cut off, if any. The ring is then placed at the opposite side of its space. */
  readonly cut?: Side;
  /** Distance of texts from the straight edges: `inset` in pixels, `lift` as a share of the hole. */
  readonly inset?: number;
  readonly lift?: number;
}

const TEXT_WIDTH = 3 / 7;
const TEXT_HEIGHT = 2.5 / 7;

const normalizeDegrees = (degrees: number) => ((degrees % 360) + 360) % 360;

const sideOf = (quadrant: number): Side => (quadrant === 1 || quadrant === 2 || quadrant === 3 ? quadrant : 0);

/**
 * Returns the quadrants in which the ring starts and ends. They are numbered clockwise from the lower right one. An end
 * on a border belongs to the previous quadrant.
 */
function findQuadrants(from: number, extent: number): readonly [start: Side, end: Side] {
  const end = normalizeDegrees(from + extent) || 360;
  return [sideOf(Math.floor(normalizeDegrees(from) / 90)), sideOf(Math.ceil(end / 90) - 1)];
}

/**
 * Returns the part of the circle that a partial ring needs, so that it can be drawn larger. Undefined if the whole
 * circle has to fit.
 */
function findPart(from: number, extent: number, { w, h }: Rectangle): PartialRing | undefined {
  const [start, end] = findQuadrants(from, extent);
  const isTopOrBottom = (side: number) => side % 2 === 1;
  const next = (start + 1) % 4;
  // The ring is in a single quadrant.
  if (start === end && extent <= 90) {
    const reach: Reach = [0, 0, 0, 0];
    reach[start] = 1;
    reach[next] = 1;
    return { reach, inset: 1 };
  }
  // The ring is in two neighboring quadrants, so the side opposite to them needs no space.
  if (end === next && extent <= 180) {
    const missingSide = (start + 3) % 4;
    const reach: Reach = [1, 1, 1, 1];
    reach[missingSide] = 0;
    return (isTopOrBottom(missingSide) ? w > h : w < h) ? { reach, lift: 0.25 / 7 } : undefined;
  }
  // The gap is on one side, so the ring needs less space there.
  if (start === (end + 1) % 4 && extent > 180) {
    const getReach = (angle: number) => Math.cos(((angle - start * 90) * Math.PI) / 180);
    const reach: Reach = [1, 1, 1, 1];
    reach[start] = Math.max(0, getReach(from), getReach(from + extent));
    return (isTopOrBottom(start) ? w > h : w < h) ? { reach, cut: start } : undefined;
  }
  return undefined;
}

/** Position of the ring within the free space, from 0 to 1, for each side that can be cut off. */
const shareAcross = [0, 0.5, 1, 0.5] as const;
const shareDown = [0.5, 0, 0.5, 1] as const;

/** Makes a partial ring as large as its shape allows. A whole one is centered. */
export function layOutRing(bounds: Rectangle, options: RingOptions): RingLayout {
  const { startAngle, angleExtent, innerRadius, isMirrored } = options;
  const extent = clamp(angleExtent, 0, 360);
  const from = isMirrored ? startAngle - 180 - extent : -startAngle;
  const { x, y, w, h } = bounds;
  const part = extent < 360 ? findPart(from, extent, bounds) : undefined;
  const [right, down, left, up] = part?.reach ?? [1, 1, 1, 1];
  const radius = Math.max(0, Math.min(w / (left + right), h / (up + down)));
  const freeWidth = w - radius * (left + right);
  const freeHeight = h - radius * (up + down);
  const cx = x + freeWidth * (shareAcross[part?.cut ?? 1] ?? 0.5) + radius * left;
  const cy = y + freeHeight * (shareDown[part?.cut ?? 0] ?? 0.5) + radius * up;
  const hole = 2 * radius * innerRadius;
  return { cx, cy, diameter: 2 * radius, holeDiameter: hole, textBox: findTextBox(cx, cy, hole, part) };
}

function findTextBox(cx: number, cy: number, hole: number, part: PartialRing | undefined): Rectangle {
  const {
    reach: [right, down, left, up],
    inset = 0,
    lift = 0,
  } = part ?? { reach: [1, 1, 1, 1] };
  const [width, height] = [hole * TEXT_WIDTH, hole * TEXT_HEIGHT];
  const moveX = hole * lift * (right === 0 ? -1 : left === 0 ? 1 : 0);
  const moveY = hole * lift * (down === 0 ? -1 : up === 0 ? 1 : 0);
  return new Rectangle(
    cx - width * left + moveX + inset,
    cy - height * up + moveY + inset,
    width * (left + right) - 2 * inset,
    height * (up + down) - 2 * inset,
  );
}
