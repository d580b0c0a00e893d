import type { Id } from '../../../plx/component/contract.ts';
import type { Pair } from '../../../plx/geom/pairs.ts';
import { PathUtils, type SplineType } from '../../../plx/geom/pathUtils.ts';
import type { LineType } from '../chartOptions.ts';

/** Position of a line, or of an area's edge, at a group. In the coordinates of the axes. */
export interface ChartCoord {
  /** Undefined if the series has a gap. */
  readonly x: number | undefined;
  /** Value coordinate where the line arrives from the previous group. */
  readonly y1: number;
  /** Value coordinate where the line leaves for the next group. Different from `y1` only at the edge of an area. */
  readonly y2: number;
  readonly groupIndex: number;
  readonly group: Id;
  /** True if the point is left out because the series is denser than the screen. */
  readonly filtered: boolean;
}

export interface LineOptions {
  readonly lineType: LineType;
  readonly isArea: boolean;
  readonly isPolar: boolean;
  /** Coordinate of the value axis's baseline. */
  readonly baseline: number;
  /** Width along the group axis. Negative if the groups run from right to left. */
  readonly groupWidth: number;
  /** True if missing points aren't gaps, because each series has its own points in time. */
  readonly isGapless: boolean;
}

/**
 * A connected part of a line. It consists of runs of points. Even in a curved line, a straight line leads from
 * one run to the next.
 */
export type LinePiece = readonly (readonly Pair[])[];

interface LinePoint {
  readonly x: number;
  readonly y: number;
  /** True for the second of two points at the same group. */
  readonly isJump: boolean;
  /** True if the jump leads towards the baseline. The line falls at the end of a group, and rises at its start. */
  readonly isFall: boolean;
}

const hasSteps = (type: LineType) => type !== 'straight' && type !== 'curved' && type !== 'none';
const isCentered = (type: LineType) => type === 'centeredStepped' || type === 'centeredSegmented';
const hasVerticalParts = (type: LineType) => type !== 'segmented' && type !== 'centeredSegmented';

function pointsOf(coords: readonly ChartCoord[], baseline: number): readonly (LinePoint | undefined)[] {
  const points: (LinePoint | undefined)[] = [];
  for (const { x, y1, y2, filtered } of coords) {
    if (filtered) continue;
    points.push(x === undefined ? undefined : { x, y: y1, isJump: false, isFall: false });
    if (x === undefined || y1 === y2) continue;
    points.push({ x, y: y2, isJump: true, isFall: Math.abs(y2 - baseline) < Math.abs(y1 - baseline) });
  }
  return points;
}

/** Traces a line through its coordinates. Each gap starts a new piece. */
export function traceLine(coords: readonly ChartCoord[], options: LineOptions): readonly LinePiece[] {
  const { lineType, isArea, isPolar, groupWidth, isGapless } = options;
  const isStepped = hasSteps(lineType);
  const shift = isCentered(lineType) ? groupWidth / 2 : 0;
  const points = pointsOf(coords, options.baseline);
  const pieces: Pair[][][] = [[[]]];
  const add = (x: number, y: number) => pieces.at(-1)?.at(-1)?.push([x, y]);
  let previous = isPolar ? points.at(-1) : undefined;
  const endLastStep = () => {
    if (isStepped && !isPolar && previous && !previous.isJump) add(previous.x + groupWidth - shift, previous.y);
  };

  for (const point of points) {
    if (!point) {
      if (isGapless) continue;
      endLastStep();
      pieces.push([[]]);
      previous = undefined;
      continue;
    }
    const x = point.x - shift + (isStepped && point.isFall ? groupWidth : 0);
    if (point.isJump && lineType === 'curved') pieces.at(-1)?.push([]);
    if (previous && isStepped) add(x, previous.y);
    if (previous && !isArea && !hasVerticalParts(lineType)) pieces.push([[]]);
    add(x, point.y);
    previous = point;
  }
  endLastStep();

  const lastPiece = isPolar && pieces.length > 1 ? pieces.pop() : undefined;
  const firstPiece = lastPiece && pieces.shift();
  if (lastPiece && firstPiece) {
    // In a polar chart, the last piece continues at the start.
    const [end, start] = [lastPiece.pop() ?? [], firstPiece.shift() ?? []];
    pieces.unshift([...lastPiece, [...end, ...start], ...firstPiece]);
  }
  return pieces;
}

/** Removes the edge that leads down to the baseline, if there is one. */
function withoutEdge(coord: ChartCoord, side: 'start' | 'end', baseline: number): ChartCoord {
  if ((side === 'start' ? coord.y1 : coord.y2) !== baseline) return coord;
  return side === 'start' ? { ...coord, y1: coord.y2 } : { ...coord, y2: coord.y1 };
}

/** Removes the vertical edges at both sides of an area that is stacked on another one. */
export function removeAreaEdges(
  outline: readonly ChartCoord[],
  base: readonly ChartCoord[],
  baseline: number,
): readonly [outline: readonly ChartCoord[], base: readonly ChartCoord[]] {
  if (outline.length === 0 || base.length === 0) return [outline, base];
  const [top, bottom] = [[...outline], [...base]];
  for (const [side, index] of [
    ['start', 0],
    ['end', -1],
  ] as const) {
    const [upper, lower] = [top.at(index), bottom.at(index)];
    if (upper?.x === undefined || lower?.x === undefined) continue;
    top.splice(index, 1, withoutEdge(upper, side, baseline));
    bottom.splice(index, 1, { ...withoutEdge(lower, side, baseline), x: upper.x });
  }
  return [top, bottom];
}

/** Draws the curve through the runs of a piece. If `isConnected`, it continues from the current point of the path. */
export function drawCurve(piece: LinePiece, isConnected: boolean, type: SplineType): string {
  const runs = [...piece];
  // Jumps split a closed curve into several runs. The last run then continues with the first one.
  const isOpened = type === PathUtils.SPLINE_TYPE_CARDINAL_CLOSED && runs.length > 1;
  if (isOpened) runs.unshift([...(runs.pop() ?? []), ...(runs.shift() ?? [])]);
  return runs
    .filter((run) => run.length > 0)
    .map((run, index) =>
      PathUtils.curveThroughPoints(
        run.flat(),
        isConnected || index > 0,
        isOpened ? PathUtils.SPLINE_TYPE_CARDINAL : type,
      ),
    )
    .join('');
}
