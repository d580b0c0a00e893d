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
    const kind = letter.toUpperCase();
    const changed = numbers.map((value, index) => {
      // The first point of a path is always absolute, even after a lowercase letter.
      const isPlace = isAbsolute(letter) || (runIndex === 0 && index < 2);
      const place = kind === 'A' ? index % 7 : -1;
      if (place >= 2 && place <= 4) return value;
      const isRadius = place === 0 || place === 1;
      const isAcross = kind === 'A' ? place === 0 || place === 5 : kind === 'H' || (kind !== 'V' && index % 2 === 0);
      return value * (isAcross ? sx : sy) + (isPlace && !isRadius ? (isAcross ? dx : dy) : 0);
    });
    return [letter, ...changed].join(' ');
  });
  return runs.join(' ');
}
