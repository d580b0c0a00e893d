import type { Rectangle } from '../../../../plx/geom/rectangle.ts';
import type { PlotPoint } from '../../contract.ts';
import { _adjustForDepth, type PieGeometry, reflectAngleOverYAxis } from '../pieGeometry.ts';
import type { FeelerPoints } from './feeler.ts';

/** A label beside the pie. `x` is the edge that faces the pie, `y` is the top. */
export class PieLabelInfo {
  x = -1;
  y = -1;
  width = -1;
  height = -1;
  /** Number of lines in the first layout. */
  initialNumLines = -1;
  /** Whether a line ("feeler") connects the label with its slice. */
  hasFeeler = false;
  /** Limits between which the label leaves room for all others on its side. */
  minY = -1;
  maxY = -1;
  /** Degrees from twelve o'clock on the label's side: 180 is six o'clock. */
  readonly position: number;

  /** `angle` is that of the middle of the slice, from 0 to 360. */
  constructor(readonly angle: number) {
    this.position = isOnLeft(angle) ? angle - 90 : angle <= 90 ? 90 - angle : 450 - angle;
  }

  /** Adjusts labels with several lines to the width of their column, which changes their height. */
  fitColumn(_width: number): void {}

  boundY(y: number): number {
    return this.minY <= this.maxY ? Math.min(this.maxY, Math.max(this.minY, y)) : y;
  }
}

export interface Side {
  readonly isLeft: boolean;
  readonly geometry: PieGeometry;
  readonly frame: Rectangle;
}

/** Halves of one side of the pie in which labels are stacked in a column. */
interface Halves {
  readonly upper: boolean;
  readonly lower: boolean;
}

export type Collision = 'none' | 'half' | 'all';

const _COLLISION_MARGIN = 1;
/**
 * Minimum lengths of the two parts of the line to a label, relative to the radius: outwards from the slice, and then
 * horizontally.
 */
const _FEELER_RAD_MINSIZE = 0.1;
const _FEELER_HORIZ_MINSIZE = 0.1;
/** Height at which the line ends beside the label, as a share of the label's height. */
const _LABEL_TO_FEELER_OFFSET = 0.5;
const _LABEL_TO_FEELER_DISTANCE = 4;
/** Maximum angle between a line and its slice's direction. A line that turns away further would be misleading. */
const MAX_TURN = 0.45 * Math.PI;

export const isOnLeft = (angle: number) => angle >= 90 && angle < 270;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const outwards = ({ isLeft }: Side) => (isLeft ? -1 : 1);

export const getMaxLabelWidth = ({ isLeft, frame }: Side, x: number) => (isLeft ? x - frame.x : frame.x + frame.w - x);

function getFeelerStart({ geometry }: Side, { angle }: PieLabelInfo): PlotPoint {
  const { x, y } = reflectAngleOverYAxis(geometry, angle);
  return { x, y: y + _adjustForDepth(angle, geometry.depth) };
}

/**
 * Returns the angle of the line to the label, in radians from straight up. Comparable to `position`, which is in
 * degrees.
 */
function _getRadFeelerAngle(side: Side, label: PieLabelInfo, x: number, y: number): number {
  const start = getFeelerStart(side, label);
  return Math.abs(Math.atan2(x - start.x, start.y - y));
}

/** Returns the index of the label nearest to nine or three o'clock. */
function _getMiddleLabel(labels: readonly PieLabelInfo[]): number {
  const distances = labels.map(({ position }) => Math.abs(position - 90));
  return distances.indexOf(Math.min(...distances));
}

/** Places the label so that its line continues in the direction of the slice. */
function _setOptimalLabelPos({ geometry }: Side, label: PieLabelInfo, x: number): void {
  const elbow = reflectAngleOverYAxis(geometry, label.angle, 1 + _FEELER_RAD_MINSIZE);
  label.x = x;
  label.y = label.boundY(
    elbow.y + _adjustForDepth(label.angle, geometry.depth) - label.height * _LABEL_TO_FEELER_OFFSET,
  );
  label.hasFeeler = true;
}

/** Stacks the labels beside the pie on one side, or on half of it. Returns those that have room, from top to bottom. */
export function _columnLabels<Info extends PieLabelInfo>(
  labels: readonly Info[],
  side: Side,
  halves: Halves,
): readonly Info[] {
  const { geometry, frame } = side;
  const columnX = geometry.cx + outwards(side) * geometry.radiusX * (1 + _FEELER_RAD_MINSIZE + _FEELER_HORIZ_MINSIZE);
  const elbowX = columnX - outwards(side) * geometry.radiusX * _FEELER_HORIZ_MINSIZE;

  for (const label of labels) {
    if (label.position > 90 ? halves.lower : halves.upper) label.fitColumn(getMaxLabelWidth(side, columnX));
  }
  let top = frame.y;
  const fromTop = labels.filter((label) => {
    if (_getRadFeelerAngle(side, label, elbowX, top) - toRadians(label.position) > MAX_TURN) return false;
    label.minY = top;
    top += label.height;
    return true;
  });
  let bottom = frame.y + frame.h;
  const remaining = fromTop
    .reverse()
    .filter((label) => {
      if (toRadians(label.position) - _getRadFeelerAngle(side, label, elbowX, bottom) > MAX_TURN) return false;
      bottom -= label.height;
      label.maxY = bottom;
      return true;
    })
    .reverse();

  const middleIndex = _getMiddleLabel(remaining);
  const middle = remaining[middleIndex];
  if (!middle) return remaining;
  const upper = halves.upper || middle.maxY < geometry.cy;
  const lower = halves.lower || middle.minY + middle.height > geometry.cy;
  if (middle.position > 90 ? lower : upper) _setOptimalLabelPos(side, middle, columnX);
  if (upper) {
    for (let index = middleIndex - 1; index >= 0; index--) {
      const [label, below] = [remaining[index], remaining[index + 1]];
      if (!label || !below) continue;
      _setOptimalLabelPos(side, label, columnX);
      label.y = Math.min(label.y, below.y - label.height);
    }
  }
  if (lower) {
    for (let index = middleIndex + 1; index < remaining.length; index++) {
      const [label, above] = [remaining[index], remaining[index - 1]];
      if (!label || !above) continue;
      _setOptimalLabelPos(side, label, columnX);
      label.y = Math.max(label.y, above.y + above.height);
    }
  }
  return remaining;
}

/** Checks whether labels next to their slices overlap, and if so arranges the affected halves in columns. */
export function _refineInitialLayout<Info extends PieLabelInfo>(
  labels: readonly Info[],
  side: Side,
): { readonly labels: readonly Info[]; readonly collision: Collision | undefined } {
  if (labels.length === 0) return { labels, collision: undefined };
  let lowest = side.frame.y;
  let isInLowerHalf = false;
  const collisions = { upper: false, middle: false, lower: false };
  for (const { y, height, position } of labels) {
    const isFirstOfLower: boolean = !isInLowerHalf && position > 90;
    isInLowerHalf ||= isFirstOfLower;
    if (lowest - y > _COLLISION_MARGIN) {
      collisions[isFirstOfLower ? 'middle' : isInLowerHalf ? 'lower' : 'upper'] = true;
    }
    lowest = Math.max(lowest, y + height);
  }
  const { upper, middle, lower } = collisions;
  if (middle || (upper && lower)) {
    return { labels: _columnLabels(labels, side, { upper: true, lower: true }), collision: 'all' };
  }
  if (!upper && !lower) return { labels, collision: 'none' };
  return { labels: _columnLabels(labels, side, { upper, lower }), collision: 'half' };
}

/** Returns the line to the label, and how much longer than necessary it is. */
export function _calculateFeeler(
  label: PieLabelInfo,
  side: Side,
): { readonly points: FeelerPoints; readonly extra: number } {
  const direction = outwards(side);
  const shortest = side.geometry.radiusX * _FEELER_HORIZ_MINSIZE;
  const start = getFeelerStart(side, label);
  const y = label.y + label.height * _LABEL_TO_FEELER_OFFSET;
  const end = { x: label.x - direction * _LABEL_TO_FEELER_DISTANCE, y };
  let elbowX = end.x - direction * shortest;
  const position = toRadians(label.position);
  const angle = _getRadFeelerAngle(side, label, elbowX, y);
  const isFlatterThanSlice =
    position > Math.PI / 2 ? angle > Math.PI / 2 && angle < position : angle > position && angle < Math.PI / 2;
  // Moves the elbow, so that the line starts in the direction of the slice.
  if (isFlatterThanSlice) elbowX = start.x + direction * (start.y - y) * Math.tan(position);
  return { points: { start, elbow: { x: elbowX, y }, end }, extra: Math.abs(end.x - elbowX) - shortest };
}
