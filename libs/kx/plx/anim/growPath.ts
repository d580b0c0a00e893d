import { ToolkitMath } from '../geom/math.ts';
import { pairsOf } from '../geom/pairs.ts';
import { type PathCommands, runsOf } from '../geom/pathCommands.ts';

interface Step {
  readonly letter: string;
  readonly numbers: readonly number[];
  readonly from: readonly [x: number, y: number];
  /** Straight distance between the end points, even for a curve. */
  readonly length: number;
}

/** Splits a path into its commands. Supports only absolute M, L, Q and C. */
function splitPath(commands: PathCommands): readonly Step[] {
  let from: readonly [number, number] = [0, 0];
  return runsOf(commands).map(({ letter, numbers }) => {
    const [x = 0, y = 0] = numbers.slice(-2);
    const step = { letter, numbers, from, length: letter === 'M' ? 0 : Math.hypot(x - from[0], y - from[1]) };
    from = [x, y];
    return step;
  });
}

/** Returns the beginning of a path, up to a fraction of its length. */
export function growPath(commands: PathCommands, fraction: number): PathCommands {
  const steps = splitPath(commands);
  let remainingLength = Math.max(0, fraction) * steps.reduce((sum, { length }) => sum + length, 0);
  const grown: (string | number)[] = [];
  for (const { letter, numbers, from, length } of steps) {
    if (length <= remainingLength) {
      grown.push(letter, ...numbers);
      remainingLength -= length;
      continue;
    }
    const fractionOfStep = remainingLength / length;
    const shortened = numbers.map((number, index) =>
      ToolkitMath.interpolateNumber(from[index % 2] ?? 0, number, fractionOfStep),
    );
    if (fractionOfStep > 0) grown.push(letter, ...shortened);
    break;
  }
  return grown;
}

/** Same as `growPath` for straight lines through the points x0, y0, x1, y1 and so on. */
export function growPolyline(points: readonly number[], fraction: number): readonly number[] {
  const lines = pairsOf(points).flatMap(([x, y], index) => [index === 0 ? 'M' : 'L', x, y]);
  return growPath(lines, fraction).filter((piece) => typeof piece === 'number');
}
