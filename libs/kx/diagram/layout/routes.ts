import { boxAround } from '../../plx/geom/pathBounds.ts';
import { isAbsolute, type PathCommands, runsOf } from '../../plx/geom/pathCommands.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { LayoutPoint } from './layoutItem.ts';

/** For each path command: its number of values, and how many of them precede the coordinates. */
const STEPS: ReadonlyMap<string, readonly [size: number, precedingValues: number]> = new Map([
  ['M', [2, 0]],
  ['L', [2, 0]],
  ['C', [6, 0]],
  ['S', [4, 0]],
  ['Q', [4, 0]],
  ['T', [2, 0]],
  ['A', [7, 5]],
]);

const isPath = (points: PathCommands) => typeof points[0] === 'string';

/** Returns a route as path commands, even if the layout has set it as coordinates. */
export function toCommands(points: PathCommands): PathCommands {
  if (isPath(points)) return points;
  const [x = 0, y = 0, ...others] = points;
  return others.length > 0 ? ['M', x, y, 'L', ...others] : ['M', x, y, 'L', x, y];
}

/**
 * Returns the end points and control points of a route. They enclose the whole line, except for arcs, which can extend
 * beyond them.
 */
export function toCoordinates(points: PathCommands): readonly number[] {
  if (!isPath(points)) return points.filter((value) => typeof value === 'number');
  const coordinates: number[] = [];
  let [x, y] = [0, 0];
  for (const { letter, numbers } of runsOf(points)) {
    const kind = letter.toUpperCase();
    const hasAbsoluteValues = isAbsolute(letter);
    if (kind === 'H' || kind === 'V') {
      for (const value of numbers) {
        if (kind === 'H') x = hasAbsoluteValues ? value : x + value;
        else y = hasAbsoluteValues ? value : y + value;
        coordinates.push(x, y);
      }
      continue;
    }
    const [size, precedingValues] = STEPS.get(kind) ?? [0, 0];
    for (let stepStart = 0; size > 0 && stepStart + size <= numbers.length; stepStart += size) {
      const [fromX, fromY] = hasAbsoluteValues ? [0, 0] : [x, y];
      for (let valueIndex = stepStart + precedingValues; valueIndex < stepStart + size; valueIndex += 2) {
        x = fromX + (numbers[valueIndex] ?? 0);
        y = fromY + (numbers[valueIndex + 1] ?? 0);
        coordinates.push(x, y);
      }
    }
  }
  return coordinates;
}

export function getRouteBounds(points: PathCommands | undefined): Rectangle | undefined {
  const coordinates = points ? toCoordinates(points) : [];
  if (coordinates.length === 0) return undefined;
  const xs = coordinates.filter((_, index) => index % 2 === 0);
  return boxAround(
    xs,
    coordinates.filter((_, index) => index % 2 === 1),
  );
}

/** Returns the first or last point of a route, and the outward direction of the line there, in radians. */
export function getRouteEnd(points: PathCommands, end: 'start' | 'end'): LayoutPoint & { readonly angle: number } {
  const all = toCoordinates(points);
  const count = Math.floor(all.length / 2);
  const pointAt = (index: number) => ({ x: all[2 * index] ?? 0, y: all[2 * index + 1] ?? 0 });
  const [first, step] = end === 'start' ? [0, 1] : [count - 1, -1];
  const tip = pointAt(first);
  for (let index = first + step; index >= 0 && index < count; index += step) {
    const { x, y } = pointAt(index);
    if (x !== tip.x || y !== tip.y) return { ...tip, angle: Math.atan2(tip.y - y, tip.x - x) };
  }
  return { ...tip, angle: 0 };
}

/** Returns the bounds of a label at a position, rotated around one of its points. */
export function getLabelBox(
  { x, y, w, h }: Pick<Rectangle, 'x' | 'y' | 'w' | 'h'>,
  position: LayoutPoint,
  angle = 0,
  { x: px, y: py }: LayoutPoint = { x: 0, y: 0 },
): Rectangle {
  if (!angle) return new Rectangle(position.x + x, position.y + y, w, h);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const corners = [
    [x, y],
    [x + w, y],
    [x, y + h],
    [x + w, y + h],
  ] as const;
  return boxAround(
    corners.map(([cx, cy]) => position.x + px + (cx - px) * cos - (cy - py) * sin),
    corners.map(([cx, cy]) => position.y + py + (cx - px) * sin + (cy - py) * cos),
  );
}
