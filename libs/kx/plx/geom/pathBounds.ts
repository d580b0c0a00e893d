import { getArcExtremes } from './arcBounds.ts';
import { isAbsolute, type PathCommands, runsOf } from './pathCommands.ts';
import { Rectangle } from './rectangle.ts';

/** Number of arguments of each command. */
const argumentCounts: ReadonlyMap<string, number> = new Map([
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
  let position = { x: 0, y: 0 };
  let start = position;
  for (const { letter, numbers } of runsOf(commands ?? [])) {
    const command = letter.toUpperCase();
    const argumentCount = argumentCounts.get(command) ?? 0;
    if (command === 'Z') position = start;
    for (let offset = 0; argumentCount > 0 && offset + argumentCount <= numbers.length; offset += argumentCount) {
      const args = numbers.slice(offset, offset + argumentCount);
      const [last = 0, beforeLast = 0] = args.toReversed();
      const origin = isAbsolute(letter) ? { x: 0, y: 0 } : position;
      const end = {
        x: command === 'V' ? position.x : origin.x + (command === 'H' ? last : beforeLast),
        y: command === 'H' ? position.y : origin.y + last,
      };
      if (command === 'A') {
        const [rx = 0, ry = 0, rotation = 0, large, sweep] = args;
        const extremes = getArcExtremes(
          position,
          { rx, ry, rotation, isLarge: large === 1, isClockwise: sweep === 1 },
          end,
        );
        xs.push(...extremes.xs);
        ys.push(...extremes.ys);
      }
      xs.push(end.x);
      ys.push(end.y);
      position = end;
      if (command === 'M' && offset === 0) start = end;
    }
  }
  return boxAround(xs, ys);
}
