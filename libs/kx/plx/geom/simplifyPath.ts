import { type Pair, pairsOf } from './pairs.ts';
import { type PathCommands, type PathRun, runsOf } from './pathCommands.ts';

const isVisible = (dx: number, dy: number, scale: number) => Math.max(Math.abs(dx), Math.abs(dy)) * scale >= 1;

function getRelativeSteps({ letter, numbers }: PathRun): readonly Pair[] {
  if (letter === 'h') return numbers.map((dx) => [dx, 0]);
  if (letter === 'v') return numbers.map((dy) => [0, dy]);
  return letter === 'l' ? pairsOf(numbers) : [];
}

/**
 * Returns the path data of an outline without steps that are shorter than a pixel, and without islands that have only
 * such steps. Each part of the result is one move, relative lines, and a closing command.
 */
export function simplifyPath(commands: PathCommands, scale: number): string {
  let path = '';
  // Start of the current part. Kept if the part is omitted, because the next part may start relative to it.
  let move = { letter: 'm', x: 0, y: 0 };
  let lines = '';
  let lastLetter = '';
  let [dx, dy] = [0, 0];
  for (const run of runsOf(commands)) {
    const { letter, numbers } = run;
    if (letter === 'M' || letter === 'm') {
      for (const [x, y] of pairsOf(numbers)) {
        move = letter === 'M' ? { letter, x, y } : { letter: move.letter, x: move.x + x, y: move.y + y };
      }
    }
    for (const step of getRelativeSteps(run)) {
      dx += step[0];
      dy += step[1];
      if (!isVisible(dx, dy, scale)) continue;
      if (letter === 'l' || (dx !== 0 && dy !== 0)) {
        lines += `${lastLetter === 'l' ? ' ' : 'l'}${dx} ${dy}`;
        lastLetter = 'l';
      } else {
        lastLetter = dx === 0 ? 'v' : 'h';
        lines += `${lastLetter}${dx || dy}`;
      }
      [dx, dy] = [0, 0];
    }
    if (letter === 'Z' || letter === 'z') {
      if (lines) {
        path += `${move.letter}${move.x} ${move.y}${lines}${letter}`;
        move = { letter: 'm', x: 0, y: 0 };
      }
      [lines, lastLetter] = ['', ''];
      [dx, dy] = [0, 0];
    }
  }
  return path;
}
