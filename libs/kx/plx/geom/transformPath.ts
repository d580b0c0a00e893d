import { isAbsolute, type PathCommands, runsOf } from './pathCommands.ts';

/** Returns the path data of a path that is scaled, then moved. Rotated arcs are wrong if the two scales differ. */
export function transformPath(commands: PathCommands, dx: number, dy: number, sx: number, sy: number): string;
export function transformPath(
  commands: PathCommands | undefined,
  dx: number,
  dy: number,
  sx: number,
  sy: number,
): string | undefined;
export function transformPath(
  commands: PathCommands | undefined,
  dx: number,
  dy: number,
  sx: number,
  sy: number,
): string | undefined {
  if (!commands) return undefined;
  const runs = runsOf(commands).map(({ letter, numbers }, runIndex) => {
    const command = letter.toUpperCase();
    const transformed = numbers.map((value, index) => {
      // The first point of a path is always absolute, even after a lowercase letter.
      const isPosition = isAbsolute(letter) || (runIndex === 0 && index < 2);
      const arcArgument = command === 'A' ? index % 7 : -1;
      // Rotation and flags of an arc.
      if (arcArgument >= 2 && arcArgument <= 4) return value;
      const isRadius = arcArgument === 0 || arcArgument === 1;
      const isHorizontal =
        command === 'A'
          ? arcArgument === 0 || arcArgument === 5
          : command === 'H' || (command !== 'V' && index % 2 === 0);
      return value * (isHorizontal ? sx : sy) + (isPosition && !isRadius ? (isHorizontal ? dx : dy) : 0);
    });
    return [letter, ...transformed].join(' ');
  });
  return runs.join(' ');
}
