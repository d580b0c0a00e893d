import { reachOfArc } from './arcBounds.ts';
import { isAbsolute, type PathCommands, runsOf } from './pathCommands.ts';
import { Rectangle } from './rectangle.ts';

/** Number of arguments of each command. */
const sizes: ReadonlyMap<string, number> = new Map([
  ['M', 2],
  ['L', 2],
  ['H', 1],
  ['V', 1],
  ['C', 6],
  ['S', 4],
  ['Q', 4],
  ['T', 2],
  ['A', 7],
]);

/** Returns the box around coordinates in any order, or an empty box at the origin if there are none. */
export function boxAround(xs: readonly number[], ys: readonly number[]): Rectangle {
  const lowest = (values: readonly number[]) => values.reduce((least, value) => Math.min(least, value));
  const highest = (values: readonly number[]) => values.reduce((most, value) => Math.max(most, value));
  if (xs.length === 0 || ys.length === 0) return new Rectangle();
  const [x, y] = [lowest(xs), lowest(ys)];
  return new Rectangle(x, y, highest(xs) - x, highest(ys) - y);
}

/** Returns the box around a path. It includes all of an arc, but only the end points of a curve. */
export function getDimensions(commands: PathCommands | undefined): Rectangle {
  const xs: number[] = [];
  const ys: number[] = [];
  let at = { x: 0, y: 0 };
  let start = at;
  for (const { letter, numbers } of runsOf(commands ?? [])) {
    const kind = letter.toUpperCase();
    const size = sizes.get(kind) ?? 0;
    if (kind === 'Z') at = start;
    for (let from = 0; size > 0 && from + size <= numbers.length; from += size) {
      const step = numbers.slice(from, from + size);
      const [last = 0, beforeLast = 0] = step.toReversed();
      const origin = isAbsolute(letter) ? { x: 0, y: 0 } : at;
      const end = {
        x: kind === 'V' ? at.x : origin.x + (kind === 'H' ? last : beforeLast),
        y: kind === 'H' ? at.y : origin.y + last,
      };
      if (kind === 'A') {
        const [rx = 0, ry = 0, rotation = 0, large, sweep] = step;
        const reach = reachOfArc(at, { rx, ry, rotation, isLarge: large === 1, isClockwise: sweep === 1 }, end);
        xs.push(...reach.xs);
        ys.push(...reach.ys);
      }
      xs.push(end.x);
      ys.push(end.y);
      at = end;
      if (kind === 'M' && from === 0) start = end;
    }
  }
  return boxAround(xs, ys);
}
